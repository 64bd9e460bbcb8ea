/** Keys of the texts that name the tab of this device's folders, and say that none is open. */
export const FILES_TAB_LABEL_KEY = 'library.filesTabDevice'
export const FILES_EMPTY_LABEL_KEY = 'library.filesEmptyDevice'

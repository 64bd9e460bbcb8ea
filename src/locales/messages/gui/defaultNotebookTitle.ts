import type { MessageRow } from '@/locales/rows'

/**
 * Stored as a title, and recognised later in all four languages whichever of them the page has loaded. An old text
 * must stay readable.
 */
export const defaultNotebookTitle: MessageRow = ['错题本', '錯題本', 'Mistake book', 'Sổ lỗi']

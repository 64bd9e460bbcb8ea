/** The formats in which a file holds its games as bytes. */
export const BINARY_RECORD_EXTENSIONS = ['xqf', 'ccm', 'cbr', 'cbl'] as const

export type BinaryRecordExtension = (typeof BINARY_RECORD_EXTENSIONS)[number]

/** Among other files these are worth a look. */
export const RECORD_FILE_EXTENSIONS: readonly string[] = ['pgn', 'txt', ...BINARY_RECORD_EXTENSIONS]

export const IMAGE_FILE_EXTENSIONS: readonly string[] = ['png', 'jpg', 'jpeg', 'gif', 'bmp', 'webp']

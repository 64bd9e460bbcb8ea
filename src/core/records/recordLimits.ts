/** What the server takes. An import cuts texts to it, or one long title would refuse a whole batch. */

/** Titles, names, results and tags, in UTF-16 units as all lengths here. */
export const LONGEST_TEXT = 1000
export const MOST_TAGS = 100
/** How many saves may wait for their answers. */
export const MOST_SAVE_MARKS = 20
/** For a collection. Books bring their preface along. */
export const LONGEST_DESCRIPTION = 50_000
/** The free metadata as JSON text. Lists carry it with all their rows. */
export const LONGEST_META = 200_000
/** Levels of objects and lists in metadata and content. */
export const DEEPEST_OBJECT = 20
/** A game as JSON text, in bytes of UTF-8. */
export const LARGEST_CONTENT = 8 * 1024 * 1024

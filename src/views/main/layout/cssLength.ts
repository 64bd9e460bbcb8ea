/**
 * Formats numbers as CSS lengths with fixed decimals: 0.5 becomes 50.00%.
 */
export const px = (length: number) => `${length.toFixed(2)}px`

export const percent = (share: number, decimals = 2) => `${(share * 100).toFixed(decimals)}%`

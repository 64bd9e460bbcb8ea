const rank = '[RNHBEAKCPrnhbeakcp1-9]{1,9}'

/** Ten ranks joined by "/"; how many squares each of them describes isn't looked at. */
export const boardPattern = `(?:${rank}/){9}${rank}`

const positionTest = new RegExp(`${boardPattern}\\s[wbr]`)

/** The test that every member applies before it trusts a position text. */
export function isPositionText(text: string): boolean {
  return positionTest.test(text)
}

export const defaultFen = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w - - 0 1'

/** What the members work on: the text given, or the start position in place of an unreadable one. */
export function trustedFen(fen: string): string {
  return isPositionText(fen) ? fen : defaultFen
}

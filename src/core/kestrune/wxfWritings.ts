/** What WXF writes for the signs and letters of the Vietnamese notation, in which B is a pawn. */
const vietnamese: Readonly<Record<string, string>> = {
  '.': '+',
  '/': '-',
  '-': '=',
  TG: 'K',
  X: 'R',
  M: 'N',
  T: 'B',
  S: 'A',
  P: 'C',
  B: 'P',
}

/** Not inside a longer word: a date such as 2026.1.1 would name a pawn. */
const vietnameseMove =
  /(^|[^\w/-])((?:(?:TG|[XMPTSB])[1-9]|[./-][XMPB1-9]|[2-4]B)[./-][1-9])(?![\w./-])/gi

/**
 * The text with its moves as the WXF patterns know them. Many programs write "=" for a sideways move
 * and for the middle pawn, whose file needn't be named: no other has three.
 */
export function writeWithPoints(text: string): string {
  return text
    .replace(/=([P1-9])(?=[+\-=][1-9])/gi, (_, piece: string) => (piece === 'p' ? 'p.' : 'P.'))
    .replace(/=(?=[1-9])/g, '.')
}

/** Turns the moves of a text from the Vietnamese notation into WXF. */
export function vietnameseToWxf(text: string): string {
  return writeWithPoints(
    text.replace(vietnameseMove, (_, before: string, move: string) => before + translateMove(move)),
  )
}

function translateMove(move: string): string {
  return move.replace(/tg|\D/gi, (sign) => {
    const wxf = vietnamese[sign.toUpperCase()]
    return sign === sign.toUpperCase() ? wxf : wxf.toLowerCase()
  })
}

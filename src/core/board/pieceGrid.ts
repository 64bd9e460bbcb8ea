import { BOARD_FILES, BOARD_ROWS, boardField } from './position'

/** Side letter, piece letter and a serial number; 0 for an empty point. */
export type PieceCell = string | 0

/** The pieces of a position as a grid indexed [x][y], in which every piece can be told from its likes. */
export function fenToPieceGrid(fen: string): PieceCell[][] {
  const ranks = boardField(fen).split('/')
  if (ranks.length !== BOARD_ROWS) throw new Error(`Position has ${ranks.length} ranks: ${fen}`)
  const grid = Array.from({ length: BOARD_FILES }, () =>
    Array.from({ length: BOARD_ROWS }, (): PieceCell => 0),
  )
  let serial = 0
  for (const [y, rank] of ranks.entries()) {
    let x = 0
    for (const char of rank) {
      if (char >= '1' && char <= '9') {
        x += Number(char)
      } else if (/[kabrncp]/i.test(char)) {
        if (x >= BOARD_FILES) throw new Error(`Rank ${rank} is too long: ${fen}`)
        grid[x][y] = `${char < 'a' ? 'w' : 'b'}${char}${serial}`
        serial += 1
        x += 1
      }
    }
  }
  return grid
}

export function areLikePieces(a: PieceCell, b: PieceCell): boolean {
  return a !== 0 && b !== 0 && a.slice(0, 2) === b.slice(0, 2)
}

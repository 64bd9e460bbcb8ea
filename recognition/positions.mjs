const START = [
  'rnbakabnr',
  '.........',
  '.c.....c.',
  'p.p.p.p.p',
  '.........',
  '.........',
  'P.P.P.P.P',
  '.C.....C.',
  '.........',
  'RNBAKABNR',
]
const ADVISORS = ['3 9', '5 9', '4 8', '3 7', '5 7']
const ELEPHANTS = ['2 9', '6 9', '0 7', '4 7', '8 7', '2 5', '6 5']

/**
 * A position as it may arise in a game or a study, with Red below: from the start, pieces wander to
 * squares where they may stand, and take what they find there.
 */
export function randomPosition(chance) {
  for (;;) {
    const rows = START.map((row) => [...row])
    const wanderings = chance.pick([0, 10, 40, 80, 150, 250, 400, 800, 2000])
    for (let i = 0; i < wanderings; i++) wander(rows, chance)
    if (chance.happens(0.12)) thin(rows, chance)
    if (!doKingsFace(rows) && !hasDoubledPawns(rows)) return rows
  }
}

/** As in endings and puzzles, down to two kings. */
function thin(rows, chance) {
  const share = chance.pick([0.5, 0.8, 1])
  for (const row of rows) {
    for (const [x, piece] of row.entries()) {
      if (!'.Kk'.includes(piece) && chance.happens(share)) row[x] = '.'
    }
  }
}

function doKingsFace(rows) {
  const columns = rows[0].map((_, x) => rows.map((row) => row[x]).join(''))
  return columns.some((column) => /k\.*K/.test(column))
}

/** Two pawns can't have come behind each other before the river. */
function hasDoubledPawns(rows) {
  return rows[0].some(
    (_, x) =>
      (rows[5][x] === 'P' && rows[6][x] === 'P') || (rows[3][x] === 'p' && rows[4][x] === 'p'),
  )
}

function wander(rows, chance) {
  const pieces = rows.flatMap((row, y) =>
    row.flatMap((piece, x) => (piece === '.' ? [] : [[x, y]])),
  )
  const [x, y] = chance.pick(pieces)
  const piece = rows[y][x]
  const reach = chance.pick([1, 2, 3, 9])
  const toX = x + chance.integer(-reach, reach)
  const toY = y + chance.integer(-reach, reach)
  const taken = rows[toY]?.[toX]
  if (!taken || !mayStand(piece, toX, toY)) return
  if (taken !== '.' && (isRed(taken) === isRed(piece) || taken.toLowerCase() === 'k')) return
  rows[y][x] = '.'
  rows[toY][toX] = piece
}

function mayStand(piece, x, y) {
  const ownY = isRed(piece) ? y : 9 - y
  switch (piece.toLowerCase()) {
    case 'k':
      return x >= 3 && x <= 5 && ownY >= 7
    case 'a':
      return ADVISORS.includes(`${x} ${ownY}`)
    case 'b':
      return ELEPHANTS.includes(`${x} ${ownY}`)
    case 'p':
      return ownY <= 4 || (ownY <= 6 && x % 2 === 0)
    default:
      return true
  }
}

export const isRed = (piece) => piece < 'a'

/** The same board seen by who sits opposite. */
export const turned = (rows) => rows.toReversed().map((row) => row.toReversed())

/** Random endings to learn from: a few attackers, with more or fewer guards, anywhere they may stand. */

const ATTACKERS = ['r', 'n', 'c', 'p']
const MOST_ATTACKERS = 4
/** Material that wins or doesn't by a hair when the other side has nearly all its guards. */
const THIN = 'ppp ppp ppp pppp ppn ppc pp np cp rp nn nc cc r c n'.split(' ')

/** Squares of Black's side on which each piece may stand; Red's lie opposite. */
const HOMES = {
  k: [3, 4, 5, 12, 13, 14, 21, 22, 23],
  a: [3, 5, 13, 21, 23],
  b: [2, 6, 18, 22, 26, 38, 42],
}

function squaresFor(letter) {
  if (HOMES[letter]) return HOMES[letter]
  const all = Array.from({ length: 90 }, (_, square) => square)
  return letter === 'p' ? all.filter((square) => square >= 45) : all
}

function choosePieces(random, attackers, mostlyGuarded) {
  const guards = [...'aabb'].filter(() => random(mostlyGuarded ? 12 : 3) > 0)
  return ['k', ...guards, ...attackers]
}

function anyAttackers(random) {
  return Array.from({ length: random(MOST_ATTACKERS + 1) }, () => ATTACKERS[random(4)])
}

/** The pieces of both sides: any at all, or hardly enough to win against hardly enough to hold. */
function chooseSides(random) {
  if (random(3) > 0) {
    return [
      choosePieces(random, anyAttackers(random), false),
      choosePieces(random, anyAttackers(random), false),
    ]
  }
  const strong = choosePieces(random, THIN[random(THIN.length)], false)
  const weak = choosePieces(random, random(3) > 0 ? [] : [ATTACKERS[random(4)]], true)
  return random(2) > 0 ? [strong, weak] : [weak, strong]
}

function writeRows(board) {
  const rows = Array.from({ length: 10 }, (_, row) => board.slice(row * 9, row * 9 + 9).join(''))
  return rows.join('/').replace(/1+/g, (gap) => String(gap.length))
}

/** Answers the rows of a position that the engine accepts and that isn't over yet. */
export function randomEnding(player, random) {
  while (true) {
    const board = Array(90).fill('1')
    const [red, black] = chooseSides(random)
    for (const letter of [...red.map((piece) => piece.toUpperCase()), ...black]) {
      const squares = squaresFor(letter.toLowerCase())
      const home = squares[random(squares.length)]
      const square = letter === letter.toLowerCase() ? home : 89 - home
      if (board[square] === '1') board[square] = letter
    }
    const rows = writeRows(board)
    const [refusal] = player.run(`position fen ${rows} w`)
    if (!refusal && /[rncp]/i.test(rows) && player.judge([], `fen ${rows} w`) === 'open')
      return rows
  }
}

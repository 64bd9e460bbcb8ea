/** Draws what looks a little like a board and isn't one: other games, puzzles, tables, calendars. */

const GAMES = { sudoku, reversi, go, chess, table, anything, anythingElse: anything }

/** Answers the corners of what might be taken for a board's lines, clockwise from the upper left one. */
export function drawOtherGame(pen, { width, height }, chance) {
  // A game gives its size in squares and a `draw` that measures in squares from the upper left
  // corner. `anything` stands twice in `GAMES`, which makes it two entries of seven.
  const game = GAMES[chance.pick(Object.keys(GAMES))](chance)
  const { columns, rows, draw } = game
  // At most 0.95 of the largest square that fits, so the ranges for `x` and `y` below don't turn
  // negative. Sudoku on 900 by 600 gets squares of 33 to 63 pixels.
  const unit = Math.min(width / columns, height / rows) * chance.between(0.5, 0.95)
  const x = chance.between(0, width - columns * unit)
  const y = chance.between(0, height - rows * unit)
  pen.save()
  pen.translate(x, y)
  pen.scale(unit, unit)
  draw(pen)
  pen.restore()
  // Cut to 8 by 9 squares, the size of a xiangqi grid: a go board of 18 by 18 answers only its
  // upper left part, a chess board all of itself.
  const [right, bottom] = [x + Math.min(8, columns) * unit, y + Math.min(9, rows) * unit]
  return [
    [x, y],
    [right, y],
    [right, bottom],
    [x, bottom],
  ]
}

const colour = (chance, least = 5, most = 95) =>
  `hsl(${chance.between(0, 360)} ${chance.between(0, 60)}% ${chance.between(least, most)}%)`

function drawLines(pen, columns, rows, width, thickEvery = Infinity) {
  for (let x = 0; x <= columns; x++) {
    pen.lineWidth = x % thickEvery === 0 ? 2.5 * width : width
    pen.strokeRect(x, 0, 0, rows)
  }
  for (let y = 0; y <= rows; y++) {
    pen.lineWidth = y % thickEvery === 0 ? 2.5 * width : width
    pen.strokeRect(0, y, columns, 0)
  }
}

function disc(pen, x, y, radius, fill) {
  pen.fillStyle = fill
  pen.beginPath()
  pen.arc(x, y, radius, 0, 2 * Math.PI)
  pen.fill()
}

/** Browsers hold letters to whole pixels unless they are drawn large. */
function write(pen, text, x, y, size) {
  pen.save()
  pen.translate(x, y)
  // Comes after the move, so that `x` and `y` still count in squares. A size of 0.65 scales the
  // 20px letters by 0.0325, to 0.65 of a square.
  pen.scale(size / 20, size / 20)
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.font = '20px sans-serif'
  pen.fillText(text, 0, 0)
  pen.restore()
}

function sudoku(chance) {
  const [ground, ink] = chance.happens(0.8) ? ['#fff', '#222'] : [colour(chance, 5, 30), '#ddd']
  const share = chance.between(0.25, 1)
  const draw = (pen) => {
    pen.fillStyle = ground
    // Sticks out by 0.1 to hold the outer lines, which are up to 2.5 * 0.04 = 0.1 wide and lie
    // half outside the squares.
    pen.fillRect(-0.1, -0.1, 9.2, 9.2)
    pen.strokeStyle = ink
    drawLines(pen, 9, 9, chance.between(0.01, 0.04), 3)
    for (let i = 0; i < 81; i++) {
      if (!chance.happens(share)) continue
      pen.fillStyle = chance.pick([ink, ink, '#3060c0'])
      write(pen, String(chance.integer(1, 9)), (i % 9) + 0.5, Math.floor(i / 9) + 0.5, 0.65)
    }
  }
  return { columns: 9, rows: 9, draw }
}

function reversi(chance) {
  const share = chance.between(0.1, 1)
  const men = chance.pick([
    ['#111', '#fafafa'],
    ['#111', '#fafafa'],
    [colour(chance), colour(chance)],
  ])
  const ground = `hsl(${chance.between(90, 170)} ${chance.between(25, 80)}% ${chance.between(20, 50)}%)`
  const draw = (pen) => {
    pen.fillStyle = ground
    pen.fillRect(0, 0, 8, 8)
    pen.strokeStyle = '#10241a'
    drawLines(pen, 8, 8, chance.between(0.015, 0.05))
    for (let i = 0; i < 64; i++) {
      if (!chance.happens(share)) continue
      disc(pen, (i % 8) + 0.5, Math.floor(i / 8) + 0.5, 0.41, chance.pick(men))
    }
  }
  return { columns: 8, rows: 8, draw }
}

function go(chance) {
  // Counts the squares between the lines: 18 makes 19 lines each way and 361 crossings, on which
  // the stones stand.
  const lines = chance.pick([8, 12, 14, 18])
  const share = chance.between(0, 0.7)
  const draw = (pen) => {
    pen.fillStyle = `hsl(${chance.between(28, 46)} 60% ${chance.between(50, 80)}%)`
    // Reaches 0.6 beyond the lines so that stones of radius 0.46 on the outer crossings lie wholly
    // on the ground.
    pen.fillRect(-0.6, -0.6, lines + 1.2, lines + 1.2)
    pen.strokeStyle = '#222'
    drawLines(pen, lines, lines, chance.between(0.02, 0.05))
    for (let i = 0; i < (lines + 1) ** 2; i++) {
      if (!chance.happens(share)) continue
      const [x, y] = [i % (lines + 1), Math.floor(i / (lines + 1))]
      disc(pen, x, y, 0.46, chance.pick(['#151515', '#f6f6f2']))
    }
  }
  return { columns: lines, rows: lines, draw }
}

function chess(chance) {
  const [light, dark] = [colour(chance, 65, 95), colour(chance, 25, 60)]
  const figures = chance.pick(['♜♞♝♛♚♟', '♖♘♗♕♔♙', '●'])
  const draw = (pen) => {
    for (let i = 0; i < 64; i++) {
      const [x, y] = [i % 8, Math.floor(i / 8)]
      pen.fillStyle = (x + y) % 2 === 0 ? light : dark
      pen.fillRect(x, y, 1, 1)
      if (!chance.happens(0.45)) continue
      pen.fillStyle = chance.pick(['#111', '#fff'])
      write(pen, chance.pick([...figures]), x + 0.5, y + 0.5, 0.9)
    }
  }
  return { columns: 8, rows: 8, draw }
}

/** Of figures or words. */
function table(chance) {
  const [columns, rows] = [chance.integer(3, 9), chance.integer(5, 20)]
  const words = chance.pick(['17 4 28 0.5 1 99'.split(' '), '帥 車 將 兵 馬 12'.split(' ')])
  const draw = (pen) => {
    pen.fillStyle = colour(chance, 85, 100)
    pen.fillRect(0, 0, columns, rows)
    pen.strokeStyle = colour(chance, 10, 70)
    drawLines(pen, columns, rows, 0.02)
    pen.fillStyle = '#222'
    for (let i = 0; i < columns * rows; i++) {
      if (chance.happens(0.8)) {
        write(pen, chance.pick(words), (i % columns) + 0.5, Math.floor(i / columns) + 0.5, 0.45)
      }
    }
  }
  return { columns, rows, draw }
}

/** Lines that cross, and things on them. */
function anything(chance) {
  const columns = chance.integer(3, 20)
  // Keeps out 8 columns with 9 rows, which would be a xiangqi grid in a picture answered as having
  // none.
  const rows = columns === 8 ? 8 : chance.integer(3, 20)
  const isChequered = chance.happens(0.3)
  const colours = [0, 1, 2].map(() => colour(chance))
  const draw = (pen) => {
    pen.fillStyle = colours[0]
    pen.fillRect(-0.5, -0.5, columns + 1, rows + 1)
    pen.strokeStyle = colours[1]
    drawLines(pen, columns, rows, 0.04)
    for (let i = 0; i < columns * rows; i++) {
      const [x, y] = [i % columns, Math.floor(i / columns)]
      // With an odd number of columns `i % 2` equals `(x + y) % 2`, and the painted squares share
      // one colour; with an even number it equals `x % 2`, and their colour changes from row to
      // row.
      pen.fillStyle = colours[1 + (i % 2)]
      if (isChequered && (x + y) % 2 === 0) pen.fillRect(x, y, 1, 1)
      // Things stand in the middle of chequered squares, as in chess, and on the crossings
      // otherwise, as in go.
      const shift = isChequered ? 0.5 : 0
      if (chance.happens(0.25)) disc(pen, x + shift, y + shift, 0.42, colours[1 + (i % 2)])
    }
  }
  return { columns, rows, draw }
}

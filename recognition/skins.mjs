import { isRed } from './positions.mjs'

/** Draws boards in the skins of this application. */

/** Skins describe their lines on a board of this size. */
const BOARD = { width: 500, height: 550 }
const MARKS = ['from', 'to', 'selection', 'path_go', 'path_eat']

const pictures = new Map()

/** A board and pieces that needn't belong together, as users choose them. */
export async function chooseSkins(chance) {
  const { board: boards, piece: sets } = await (await fetch('/public/skins/skins.json')).json()
  const [board, set] = [chance.pick(boards), chance.pick(sets)]
  // What a board's skin lacks, it has from the first.
  const ownerOf = (mark) => (board.assets?.includes(mark) ? board : boards[0])
  const [ground, marks, men] = await Promise.all([
    load(board, chance.pick(['board', 'board_plain'])),
    Promise.all(MARKS.map((mark) => load(ownerOf(mark), mark))),
    Promise.all([...'RNBAKCPrnbakcp'].map(async (kind) => [kind, await loadMan(set, kind)])),
  ])
  const { gridWidth: unit, offsetX, offsetY } = board.params
  return {
    ground,
    marks,
    men: Object.fromEntries(men),
    size: set.params.pieceWidth / unit,
    box: [-offsetX / unit, -offsetY / unit, BOARD.width / unit, BOARD.height / unit],
  }
}

const loadMan = (set, kind) => load(set, (isRed(kind) ? 'w' : 'b') + kind.toLowerCase())

function load({ base, ext }, name) {
  const url = `/public${base}${name}.${ext}`
  if (!pictures.has(url)) pictures.set(url, loadPicture(url))
  return pictures.get(url)
}

async function loadPicture(url) {
  return createImageBitmap(await (await fetch(url)).blob())
}

/** The pen's origin is the first crossing, and one unit is a square. */
export function drawSkins(pen, { ground, marks, men, size, box }, { rows }, chance) {
  const put = (picture, { x, y }, side = size) =>
    pen.drawImage(picture, x - side / 2, y - side / 2, side, side)
  const [from, to, selection, go, take] = marks
  const squares = rows.flatMap((row, y) => row.map((piece, x) => ({ piece, x, y })))
  const empty = squares.filter(({ piece }) => piece === '.')
  const full = squares.filter(({ piece }) => piece !== '.')

  pen.imageSmoothingQuality = 'high'
  pen.drawImage(ground, ...box)
  if (chance.happens(0.7)) {
    put(from, chance.pick(empty))
    put(to, chance.pick(full), 1.2 * size)
  }
  drawFileNumbers(pen, rows, chance)
  for (const square of full) put(men[square.piece], square)
  if (!chance.happens(0.2)) return
  const chosen = chance.pick(full)
  put(selection, chosen)
  for (const square of squares) {
    const isEmpty = square.piece === '.'
    if (!chance.happens(0.1) || (!isEmpty && isRed(square.piece) === isRed(chosen.piece))) continue
    put(isEmpty ? go : take, square)
  }
}

/** Beside the ends of the files, where no piece covers them. */
function drawFileNumbers(pen, rows, chance) {
  const numbers = chance.pick(['123456789', '一二三四五六七八九'])
  pen.fillStyle = chance.pick(['rgb(122 87 51 / 0.8)', 'rgb(255 250 240 / 0.7)'])
  pen.textAlign = 'center'
  pen.textBaseline = 'middle'
  pen.font = 'bold 20px sans-serif'
  for (const [y, row] of [rows[0], rows[9]].entries()) {
    for (const [x, piece] of row.entries()) {
      if (piece !== '.') continue
      pen.save()
      pen.translate(x, y === 0 ? -0.3 : 9.35)
      // Browsers hold letters to whole pixels unless they are drawn large.
      pen.scale(0.014, 0.014)
      pen.fillText(numbers[y === 0 ? x : 8 - x], 0, 0)
      pen.restore()
    }
  }
}

/*
 * Builds one book of 5000 games in memory, then writes it, opens it, changes one game and writes
 * it once more, in format version 3 and then in version 2. Both versions start from the same book,
 * so their figures can be compared. The changed file is opened again and compared with the book
 * before the change, outside the timed steps, so that a quick but wrong update stops the run.
 */
import { readCbl, updateCblBook, writeCbl } from '@/core/formats/cbl'
import type { CblBook } from '@/core/formats/cblBook'
import { cblV2GameBytes } from '@/core/formats/cblV2Game'
import { cblV3Record } from '@/core/formats/cblV3Read'
import { legalMoveList } from '@/core/kestrune/rules/rules'
import { defaultFen, fenMovePiece } from '@/core/kestrune/position/position'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'

/** How long a large book takes to open, to change in one game and to be written back, and in how much memory. */

const GAMES = 5000
const PLIES = 80
const CHANGED = 2500

/**
 * Memory is read when the run has ended and its result is still held, without forcing a garbage
 * collection, so garbage may be counted too. Array buffers are added because Node keeps them
 * outside the used heap.
 */
function measure<Result>(name: string, run: () => Result): Result {
  const start = performance.now()
  const result = run()
  const time = (performance.now() - start).toFixed(0)
  const { heapUsed, arrayBuffers } = process.memoryUsage()
  const memory = ((heapUsed + arrayBuffers) / 2 ** 20).toFixed(0)
  console.log(`${name.padEnd(40)}${time.padStart(7)} ms${memory.padStart(7)} MB in use`)
  return result
}

/** A few lines of legal moves; the games differ in their texts. */
function buildBook(): CblBook {
  const lines = Array.from({ length: 20 }, (_, seed) => {
    const moves: string[] = []
    for (let fen = defaultFen; moves.length < PLIES; fen = fenMovePiece(fen, moves.at(-1) ?? '')) {
      const legal = legalMoveList(fen)
      // Steps through the legal moves by seed and ply, without chance: seed 1 after two moves
      // gives 7 + 26 = 33, wrapped to the number of legal moves.
      moves.push(legal[(seed * 7 + moves.length * 13) % legal.length])
    }
    return moves
  })
  // Each of the 20 lines serves 250 games; the index in title and comment tells them apart.
  const books = Array.from({ length: GAMES }, (_, index) => ({
    info: { title: `第${index}局`, red: '张三', black: '李四', date: '2026-09-08', result: '1-0' },
    node: stepListToNode(defaultFen, lines[index % lines.length], ['开局', '', `评注${index}`]),
  }))
  return { info: { name: '大棋库' }, books }
}

function openBook(file: Uint8Array): CblBook {
  // An unreadable file gives no book, so its length is undefined and fails the same check.
  const book = readCbl(file)
  if (book?.books.length !== GAMES) throw new Error('Games are missing')
  return book
}

function checkOthers(before: CblBook, after: CblBook): void {
  for (const [index, game] of before.books.entries()) {
    const bytes = [game, after.books[index]].map(
      (read) => cblV3Record(read) ?? cblV2GameBytes(read) ?? new Uint8Array(),
    )
    const isSame = Buffer.compare(bytes[0], bytes[1]) === 0
    // Throws in two cases: game 2500 stayed the same, or another game differs.
    if (isSame === (index === CHANGED)) throw new Error(`Game ${index} is wrong`)
  }
}

const book = measure(`build ${GAMES} games of ${PLIES} moves`, buildBook)
const changed = stepListToNode(defaultFen, ['h2e2', 'h9g7'], ['', '新评注'])
for (const version of [3, 2]) {
  console.log(`\nversion ${version}`)
  const file = measure('write it as a new book', () => writeCbl(book, { version }))
  console.log(`${(file.length / 2 ** 20).toFixed(1)} MB`)
  const opened = measure('open it', () => openBook(file))
  const { info } = opened.books[CHANGED]
  const updated = measure('change one game', () => updateCblBook(opened, CHANGED, changed, info))
  checkOthers(opened, openBook(updated))
  measure('write it again as it was opened', () => writeCbl(opened))
}

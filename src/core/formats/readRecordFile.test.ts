import { expect, it } from 'vitest'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import { MOST_MOVES, TooManyMovesError } from '@/core/tree/gameSize'
import { writeCbl } from './cbl'
import { JieqiRecordError, readRecordFile } from './readRecordFile'

const game = (title: string, node = stepListToNode('', ['h2e2', 'h9g7'])) => ({
  info: { title },
  node,
})
const file = (name: string, content: BlobPart) => new File([content], name)

/** More tries of one move than a game may have. */
const endless = () => ({
  ...stepListToNode('', []),
  next: Array.from({ length: MOST_MOVES + 1 }, () => stepListToNode('', ['h2e2']).next[0]),
})

it('keeps a book whose other game is too long, to read and to write', async () => {
  for (const version of [2, 3]) {
    const bytes = writeCbl(
      { info: {}, books: [game('long', endless()), game('short')] },
      { version },
    )
    const read = await readRecordFile(file('book.CBL', bytes))
    if (read?.type !== 'cbl') throw new Error('No book')
    expect(read.book.books.map(({ info, node }) => [info.title, node?.next.length])).toEqual([
      ['long', undefined],
      ['short', 1],
    ])
    expect(writeCbl(read.book).length).toBe(bytes.length)
  }
}, 120_000)

it('tells what holds no game from a game that it does not open', async () => {
  const long = `[DhtmlXQ_movelist]${'7747'.repeat(MOST_MOVES + 1)}[/DhtmlXQ_movelist]`
  const jieqi = '[Game "Chinese Chess"]\n[Variant "Jieqi"]\n1. b2e2'
  const dealt = '[FEN "cnbakabnr/9/1r5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w"]\n1. b2e2'
  await expect(readRecordFile(file('a.pgn', long))).rejects.toThrow(TooManyMovesError)
  await expect(readRecordFile(file('a.pgn', jieqi))).rejects.toThrow(JieqiRecordError)
  await expect(readRecordFile(file('a.txt', dealt))).rejects.toThrow(JieqiRecordError)
  expect(await readRecordFile(file('a.txt', 'Dear diary'))).toBeNull()
  expect(await readRecordFile(file('a.cbl', 'XQ'))).toBeNull()
})

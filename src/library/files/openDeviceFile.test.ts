// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { writeCbl } from '@/core/formats/cbl'
import { stepListToNode } from '@/core/kestrune/notation/moveLists'
import { takePendingBookSession } from '../importing/bookSession'
import { openExternalRecordFile } from './openDeviceFile'

const location = { absPath: '/x', name: 'x', folder: '', revision: '1' }
/**
 * The brackets stand inside a comment, so they must not be taken for a variation.
 */
const PGN = '[Game "Chinese Chess"]\n[Event "a"]\n[Result "*"]\n\n1. H2-E2 {a (good) move} H9-G7'
const book = (count: number) =>
  writeCbl({
    info: {},
    books: Array.from({ length: count }, () => ({ info: {}, node: stepListToNode('', ['h2e2']) })),
  })

// A tag that occurs twice, in whatever case, marks a second game, and a bracket among the moves
// marks a variation; either makes a PGN unwritable. The text file is read as a game too, but its
// extension isn't one that can be written back. The book is judged by its own content instead.
it.each([
  ['one.pgn', PGN, true],
  ['variations.pgn', `${PGN} (1. H2-D2)`, false],
  ['several.PGN', `${PGN}\n\n${PGN}`, false],
  ['lower case.pgn', `${PGN}\n\n${PGN.toLowerCase()}`, false],
  ['notes.txt', PGN, false],
  ['book.cbl', book(2), true],
])('writes back only what it reads whole: %s', async (name, content, writableFormat) => {
  await openExternalRecordFile(new File([content], name), location)
  const opened = takePendingBookSession()
  expect(opened?.session.external).toEqual({ ...location, writableFormat })
  // Taking the session removes it, so a second call finds none.
  expect(takePendingBookSession()).toBeNull()
})

// Both errors arise before a session is queued, so nothing is left pending for the board.
it('opens no file without a game', async () => {
  await expect(openExternalRecordFile(new File([book(0)], 'a.cbl'), location)).rejects.toThrow(
    'Empty',
  )
  await expect(openExternalRecordFile(new File(['?'], 'a.xqf'), location)).rejects.toThrow(
    'Unsupported',
  )
  expect(takePendingBookSession()).toBeNull()
})

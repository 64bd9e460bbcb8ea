/*
 * Pins down what a pasted text is taken for: an address within the application, a position, a
 * record or nothing. The rows cover links with "#/", links without it and plain text.
 */
import { expect, it } from 'vitest'
import { readPastedText } from './readPastedText'

const BOARD = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR'
const SITE = 'https://example.org/'

// A bare position counts as a record, since the record readers come first there. Behind "#/" the
// position check comes first.
it.each<[string, object | null]>([
  [` ${SITE}#/r/abc?ctx=all `, { kind: 'address', path: '/r/abc?ctx=all' }],
  [`${SITE}#/game/token`, { kind: 'address', path: '/game/token' }],
  [
    `${SITE}#/${encodeURI(`${BOARD} w - - 0 1 moves h2e2`)}?from=x`,
    { kind: 'position', fen: `${BOARD} w - - 0 1 moves h2e2` },
  ],
  [`${SITE}#/${BOARD} w`, { kind: 'position', fen: `${BOARD} w` }],
  [`${SITE}#/settings`, null],
  [`${SITE}game.pgn`, null],
  [
    'position startpos moves h2e2 h9g7',
    { kind: 'record', record: { type: 'game', node: { next: [{ move: 'h2e2' }] } } },
  ],
  [`${BOARD} r`, { kind: 'record' }],
  [
    `https://example.org/query?board=${BOARD}%20b`,
    { kind: 'record', record: { node: { fen: `${BOARD} b - - 0 1` } } },
  ],
  ['[Event "1"]\n1. h2e2\n[Event "2"]\n1. h2e2', { kind: 'record', record: { type: 'games' } }],
  ['hello', null],
])('reads %s', (text, found) => {
  const read = readPastedText(text)
  // `toMatchObject` can't be given null, so rows without a find need their own check.
  if (found) expect(read).toMatchObject(found)
  else expect(read).toBeNull()
})

/*
 * Checks which texts count as a position command, what position and moves they give, and that only
 * legal lines of bearable length become a game.
 */
import { expect, it } from 'vitest'
import { MOST_MOVES, TooManyMovesError } from '@/core/tree/gameSize'
import { parsePositionCommand, positionTextToTree } from './positionCommand'

const BOARD = '4k4/9/9/9/9/9/9/9/4R4/3K5'

// The side `r` becomes `w`, missing fields are filled in, and moves are put in lower case. The
// last row may lack both keywords because it has moves.
it.each([
  [
    'position startpos',
    'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR w - - 0 1',
    [],
  ],
  [`POSITION fen ${BOARD} r`, `${BOARD} w - - 0 1`, []],
  [`fen ${BOARD} b - - 3 9 moves E9E8`, `${BOARD} b - - 3 9`, ['e9e8']],
  [`${BOARD} w moves e1e2`, `${BOARD} w - - 0 1`, ['e1e2']],
])('reads %s', (text, fen, moves) => {
  expect(parsePositionCommand(text)).toEqual({ fen, moves })
})

// The first has no moves, the second lacks `fen` after `position`, and the rank `3K4` covers only
// eight files.
it.each([
  `${BOARD} w`,
  `position ${BOARD} w moves e1e2`,
  `position fen ${BOARD}`,
  `position fen ${BOARD} x`,
  'position fen 4k4/9/9/9/9/9/9/9/4R4/3K4 w',
  'position startpos moves h2-e2',
  'position startpos later',
  'Position after the opening',
  '',
])('leaves "%s" to the readers of records', (text) => {
  expect(parsePositionCommand(text)).toBeNull()
})

it('plays legal moves only', () => {
  expect(positionTextToTree('startpos moves h2e2 h9g7')?.next[0].next[0].move).toBe('h9g7')
  expect(positionTextToTree('startpos moves h2e2 h2e2')).toBeNull()
})

// The repeated move is illegal the second time, so playing first would give null instead of this
// error.
it('refuses a line that is too long before it plays it', () => {
  const command = `startpos moves${' h2e2'.repeat(MOST_MOVES + 1)}`
  expect(() => positionTextToTree(command)).toThrow(TooManyMovesError)
})

/*
 * Plays short games and checks how `moveRounds` pairs their entries, and which round objects
 * survive a second call that is given the earlier rounds.
 */
import { expect, test } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { listEntries } from '../game/moveEntries'
import { moveRounds } from './moveRounds'

/**
 * The usual starting position, but with Black to move.
 */
const BLACK_TO_MOVE = 'rnbakabnr/9/1c5c1/p1p1p1p1p/9/9/P1P1P1P1P/1C5C1/9/RNBAKABNR b'

// A dash marks an empty half: when Black starts, h9g7 fills round 1 alone and Red's h2e2 opens
// round 2.
test.each([
  ['Red', undefined, ['h2e2', 'h9g7', 'h0g2'], ['1 h2e2 h9g7', '2 h0g2 -']],
  ['Black', BLACK_TO_MOVE, ['h9g7', 'h2e2', 'i9h9'], ['1 - h9g7', '2 h2e2 i9h9']],
])('a game that %s starts', (_side, fen, moves, rounds) => {
  const game = new Xiangqi(fen)
  for (const move of moves) game.makeMoveByString(move)
  const entries = listEntries(game.moveTree, game.language)
  const shown = moveRounds(entries).map(
    ({ id, red, black }) => `${id} ${red?.move ?? '-'} ${black?.move ?? '-'}`,
  )
  expect(shown).toEqual(rounds)
  // The other list shows the numbers of the moves themselves.
  for (const { id, move } of entries) expect(shown[id - 1]).toContain(move)
})

test('only the round whose move has changed is new', () => {
  const game = new Xiangqi()
  for (const move of ['h2e2', 'h9g7', 'h0g2', 'i9h9']) game.makeMoveByString(move)
  const entries = listEntries(game.moveTree, game.language)
  const before = moveRounds(entries)
  // The copy has the same content, but entries are compared by identity, so round 2 is rebuilt and
  // round 1 kept.
  const after = moveRounds([...entries.slice(0, 3), { ...entries[3] }], before)
  expect(after.map((round, i) => round === before[i])).toEqual([true, false])
})

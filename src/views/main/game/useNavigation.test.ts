// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { type GotoTarget, useNavigation } from './useNavigation'
import { type GameState, useGameState } from './useGameState'

const LINE = ['h2e2', 'h9g7', 'h0g2', 'i9h9', 'g3g4', 'c6c5']

let state: GameState
const loop = {
  engineAnalyze: ref(false),
  enginePlayRed: ref(false),
  enginePlayBlack: ref(false),
  onToolBtnClick: vi.fn(),
}
const playMoveSounds = vi.fn()
let navigation: ReturnType<typeof useNavigation>

beforeEach(() => {
  // Forgets the calls but leaves the refs of the shared loop as they are, so a test that depends
  // on who plays sets both sides.
  vi.clearAllMocks()
  state = useGameState()
  navigation = useNavigation({ state, loop, playMoveSounds })
  // Played on the game directly, so playMoveSounds hears none of it. Each test begins after the
  // sixth move, at the end of the line.
  for (const move of LINE) state.game.makeMoveByString(move)
})

/** Adds another reply to the fourth position and comes back to the line. */
function branchAtFourthMove() {
  // Index 2 is the third move, so the other reply becomes a sibling of the fourth. Playing LINE[3]
  // again returns to the old branch with moves five and six still behind it.
  state.game.gotoHistory(state.movePairList.value[2])
  state.game.makeMoveByString('b9c7')
  state.game.undoMove()
  state.game.makeMoveByString(LINE[3])
}

/**
 * At the start no entry matches, and -1 + 1 gives 0.
 */
function ply(): number {
  return (
    state.movePairList.value.findIndex(({ moveId }) => moveId === state.currentMoveId.value) + 1
  )
}

it.each<[from: GotoTarget[], target: GotoTarget, ply: number]>([
  [['end', 'end'], 'start', 3],
  [['end', 'end', 'start'], 'start', 0],
  [['root'], 'end', 3],
  [['root', 'end'], 'end', 6],
  [['root'], 'next', 1],
])(
  'after %j, "%s" stops at move %i where the line branches at the fourth',
  (from, target, reached) => {
    // Leaves the board at move 4. From the root, "end" stops at 3, where two replies exist; the
    // next "end" meets no further branch and reaches 6.
    branchAtFourthMove()
    for (const step of from) navigation.gotoMove(step)
    navigation.gotoMove(target)
    expect(ply()).toBe(reached)
  },
)

it('has the engine move when there is no next move, once for a key', () => {
  navigation.gotoMove('next', true)
  expect(loop.onToolBtnClick).not.toHaveBeenCalled()
  navigation.gotoMove('next')
  expect(loop.onToolBtnClick).toHaveBeenCalledWith('goInstant')
  expect(playMoveSounds).not.toHaveBeenCalled()
})

// Six moves are played, so red is to move. With the engine on black only, its reply goes back
// together with the move before it, 6 to 4; otherwise one move goes, 6 to 5.
it.each([
  ['the engine has replied', false, true, 4],
  ['the engine plays both sides', true, true, 5],
  ['nobody plays', false, false, 5],
])('steps back when %s', (_, red, black, reached) => {
  loop.enginePlayRed.value = red
  loop.enginePlayBlack.value = black
  navigation.gotoMove('prev')
  expect(ply()).toBe(reached)
})

it('finds the position of an address although its moves were played in another order since', () => {
  // The root has no child h0g2, so the node is found by its pieces: the line's first three moves
  // place them alike. No node matches the second query, which ends at the start.
  navigation.applyPathQuery('h0g2 h9g7 h2e2')
  expect(ply()).toBe(3)
  navigation.applyPathQuery('h0g2 a9a8')
  expect(ply()).toBe(0)
})

// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { computed, effectScope, nextTick, ref, shallowRef } from 'vue'
import { type GameState, useGameState } from '../game/useGameState'
import { useMoveReview } from './useMoveReview'

let state: GameState
let review: ReturnType<typeof useMoveReview>
const isDocked = ref(false)
/**
 * Really moves the game, so that navigation in the panel can be checked by the position reached.
 * It reads `state` when called, as `beforeEach` replaces it.
 */
const jumpToMove = (node: GameState['game']['moveTree']) => state.game.gotoNode(node)
const returnToResults = vi.fn()
const makeCard = vi.fn()
const saveStudyCards = vi.fn()

beforeEach(() => {
  setActivePinia(createPinia())
  isDocked.value = false
  // The mock outlives the single test, so its calls are cleared to let each test count from zero.
  returnToResults.mockClear()
  state = useGameState()
  // The third move, h0g2, is the current one when a test begins.
  for (const move of ['h2e2', 'h9g7', 'h0g2']) state.game.makeMoveByString(move)
  // No component is being set up here, so the scope becomes the owner of the watchers and computed
  // values.
  effectScope().run(() => {
    review = makeReview()
  })
})

function makeReview() {
  return useMoveReview({
    state,
    isDocked: () => isDocked.value,
    canShowArrows: () => true,
    getMovePanelExtraMax: () => 100,
    jumpToMove,
    deleteMove: async () => {},
    moveVariantToRank: () => {},
    leadWithVariant: () => {},
    playInstead: () => false,
    onMovePanelComment: state.setMoveComment,
    returnToResults,
    openThoroughSettings: () => {},
    thorough: {
      thoroughAnalyzeNode: async () => null,
      thoroughProgress: shallowRef(null),
      isNodeThoroughComplete: () => false,
    },
    study: {
      cardProgress: computed(() => ''),
      makeCard,
      studyItemOf: vi.fn(),
      // Together with `savedCardFor` answering null, this lets saving get past its early returns
      // to `makeCard`.
      requireAccount: () => true,
      saveStudyCards,
      savedCardFor: () => null,
      openSaved: vi.fn(),
    },
    getOpenedCardMeta: () => null,
    isGameAnalyzed: () => false,
    syncEngine: () => {},
  })
}

/**
 * Undefined at the start position, where the panel has no data.
 */
const shownMove = () => review.movePanelBindings.value.panel?.variants.find((row) => row.isCurrent)

it('opens on a move, then follows the game, with its scores and notes', () => {
  const first = state.movePairList.value[0]
  review.openReviewPopupByMoveId(first.moveId)
  expect(review.reviewPopupVisible.value).toBe(true)
  expect(shownMove()).toMatchObject({ move: 'h2e2', winPercent: null })

  review.movePanelListeners.navigate(1)
  expect(shownMove()).toMatchObject({ move: 'h9g7', hasComment: false })
  review.movePanelListeners['update:comment']('Why not')
  expect(shownMove()).toMatchObject({ hasComment: true })
  const scoreInfo = { depth: 1, score: { cp: 0 }, winPercent: 40 }
  // The panel's data is built from the node, so the score is put there before the state is told of
  // it.
  state.game.moveTree.scoreInfo = scoreInfo
  state.updateMovePairScoreInfo(state.currentMoveId.value, scoreInfo)
  // The stored 40 is shown as 100 - 40 = 60 for this move, the second of the game.
  expect(shownMove()).toMatchObject({ winPercent: 60 })
})

it('leads from the first move to the start position and no further', () => {
  const { navigate } = review.movePanelListeners
  // Three steps back reach the start position; the other two find `previous` null and must do
  // nothing.
  for (let steps = 0; steps < 5; steps++) navigate(-1)
  expect(state.game.moveTree.parent).toBeNull()
  expect(review.movePanelBindings.value).toMatchObject({
    panel: null,
    navigation: { previous: null, next: state.movePairList.value[0].moveId },
  })
})

it('draws alternatives beside an open popup, and a lone move only when asked to', () => {
  review.openReviewPopupForNode(state.game.moveTree)
  // The popup is open, but h0g2 is the only move of its position, and one arrow isn't drawn
  // unasked.
  expect(review.movePanelArrows.value).toBeNull()
  review.movePanelListeners['toggle-alternatives']()
  expect(review.movePanelArrows.value).toHaveLength(1)

  review.closeReviewPopup()
  expect(review.movePanelArrows.value).toBeNull()
  // Taking back h0g2 and playing b0c2 gives the position two variations, so the popup now draws
  // arrows without the switch.
  state.game.undoMove()
  state.game.makeMoveByString('b0c2')
  review.openReviewPopupForNode(state.game.moveTree)
  expect(review.movePanelArrows.value).toHaveLength(2)
})

it('closes the popup when the panel gets a place of its own, where a tap shows the arrows', async () => {
  review.openReviewPopupForNode(state.game.moveTree)
  isDocked.value = true
  // The popup is closed by a watcher on `isDocked`, which runs only after the current code has
  // finished.
  await nextTick()
  expect(review.reviewPopupVisible.value).toBe(false)
  review.openReviewPopupForNode(state.game.moveTree)
  expect(review.reviewPopupVisible.value).toBe(false)
  expect(review.desktopReviewArrows.value).toBe(true)
})

it('takes the alternatives off the board when a move is played, not at a step', async () => {
  review.movePanelListeners['toggle-alternatives']()
  // A step back changes the current move but not the played ones, so the switch stays on. The new
  // move i9h9 below does change them.
  state.game.undoMove()
  await nextTick()
  expect(review.desktopReviewArrows.value).toBe(true)
  state.game.redoMove()
  state.game.makeMoveByString('i9h9')
  await nextTick()
  expect(review.desktopReviewArrows.value).toBe(false)
})

it('leads through the results that it was opened from, and back to them', () => {
  const [first, second, third] = state.movePairList.value.map(({ moveId }) => moveId)
  // The second move is left out, so one step forward from the first must land on the third.
  const fromResults = { scope: 'problems', moveIds: [first, third] } as const
  const { navigate, 'return-results': returnBack } = review.movePanelListeners
  const navigation = () => review.movePanelBindings.value.navigation

  review.openReviewPopupByMoveId(first, fromResults)
  expect(navigation()).toMatchObject({ scope: 'problems', index: 1, total: 2, previous: null })
  navigate(1)
  expect(state.currentMoveId.value).toBe(third)
  returnBack()
  // The third move belongs to the results, so returning leaves the board where it is.
  expect(state.currentMoveId.value).toBe(third)
  expect(returnToResults).toHaveBeenCalledTimes(1)

  review.openReviewPopupByMoveId(first, fromResults)
  // The second move isn't among the results, so navigation falls back to the whole line, as move 2
  // of 3. The origin is kept, which is why returning then jumps back to the first move.
  review.movePanelListeners['select-variant'](second)
  expect(navigation()).toMatchObject({ scope: 'all', index: 2, total: 3 })
  returnBack()
  expect(state.currentMoveId.value).toBe(first)
  expect(returnToResults).toHaveBeenCalledTimes(2)
  expect(review.movePanelBindings.value).toMatchObject({ show: false, fromResults: false })
})

it('saves a card though its game has gone on to another move meanwhile, but not from another game', async () => {
  const leaveBy = async (leave: () => void) => {
    // The user leaves while the card is being made: `leave` runs inside the awaited call, before
    // the check that compares the roots.
    makeCard.mockImplementation(async () => {
      leave()
      return {}
    })
    await review.movePanelListeners['save-card']()
    // Calls add up over both uses below, since the mock isn't cleared between them.
    return saveStudyCards.mock.calls.length
  }
  // Taking back a move keeps the root of the tree, so the card is saved and the count is 1. A new
  // game has another root, so the second card is dropped and the count stays at 1.
  expect(await leaveBy(() => state.game.undoMove())).toBe(1)
  expect(await leaveBy(() => state.game.newGame())).toBe(1)
})

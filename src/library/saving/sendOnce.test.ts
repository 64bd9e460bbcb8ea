// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { writeMoveTreePtr } from '@/core/game/storedGame'
import { Xiangqi } from '@/core/game/xiangqi'
import { RECORD_CONTENT_VERSION } from '@/core/records/gameRecord'

// A name kept from an earlier case could otherwise be taken up again by the next one.
beforeEach(() => sessionStorage.clear())

type Outcome = 'saved' | 'refused' | 'unanswered'

/** Answers by which name the game was sent. Nothing but the tab's storage outlives a page. */
async function sendFromNewPage(moves: string, outcome: Outcome): Promise<string> {
  // Drops the loaded modules, so that the import below starts with fresh state, as a new page
  // would. The error classes are imported after it too, because instanceof compares against the
  // classes of the same load.
  vi.resetModules()
  const { sendOnce } = await import('./sendOnce')
  const { HttpError } = await import('@/services/httpRequest')
  const { LibraryError } = await import('@/services/records/libraryError')
  const game = new Xiangqi()
  for (const move of moves.split(' ')) game.makeMoveByString(move)
  const ptr = writeMoveTreePtr(game.moveTree, game.boardView)
  const content = { v: RECORD_CONTENT_VERSION, ptr, ...game.serializeMoveTreeParts() }
  let name = ''
  const sending = sendOnce(content, async (clientId) => {
    // Noted before anything throws, so the name is known for failed sends as well.
    name = clientId
    if (outcome === 'refused') throw new LibraryError('deleted since')
    // Only the unanswered case carries a network error as its cause; a refusal has none.
    const cause = new HttpError('ERR_NETWORK', 'lost')
    if (outcome === 'unanswered') throw new LibraryError('', { cause })
  })
  // The failure is expected here, and only the name counts.
  await sending.catch(() => {})
  return name
}

// The name is reused only after an unanswered send, and only if the new moves begin with the old
// ones: "h2e2 h9g7 h0g2" continues the first game, while "h2e2 b9c7" departs at the second move.
it.each<[Outcome, string, string, boolean]>([
  ['unanswered', 'the same game, which has gone on', 'h2e2 h9g7 h0g2', true],
  ['unanswered', 'another game', 'h2e2 b9c7', false],
  ['refused', 'the same game', 'h2e2 h9g7', false],
  ['saved', 'the same game', 'h2e2 h9g7', false],
])('after a game that was %s, sends %s', async (outcome, _, moves, isSameRecord) => {
  const first = await sendFromNewPage('h2e2 h9g7', outcome)
  const second = await sendFromNewPage(moves, 'saved')
  expect(second === first).toBe(isSameRecord)
})

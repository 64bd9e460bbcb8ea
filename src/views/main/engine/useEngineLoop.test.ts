// @vitest-environment happy-dom
import { showFailToast, showToast } from 'vant'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useEngineStore } from '@/engine/engineStore'
import { applyLocale } from '@/locales'
import { openStandInScreen } from '../../../../tests/support/standInScreen'

// Spied modules keep their real code, while their calls are recorded and single functions can be
// replaced.
vi.mock('vant', { spy: true })
vi.mock('@/engine/builds/createEngineWorker', { spy: true })
vi.mock('@/engine/files/engineAssets', { spy: true })

/** Red mates with a1a9, black then has no move. */
const MATE_IN_ONE = '3k5/8R/9/9/9/9/9/9/R8/4K4 w'
/**
 * The settings hold seconds, so a movetime of 1 is sent as 1000. Analyses have no limits and show
 * up as a bare "go".
 */
const GO_MOVE = 'go movetime 1000 depth 60'

let screen: Awaited<ReturnType<typeof openStandInScreen>>

beforeEach(async () => {
  // Comes before the screen opens, so that the timers it starts are already under the control of
  // the test.
  vi.useFakeTimers()
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  // Calls from earlier tests must be forgotten, since several tests count the toasts exactly. The
  // locale matters as well: the toasts are compared with English texts.
  vi.mocked(showToast).mockReset()
  vi.mocked(showFailToast).mockReset()
  applyLocale('en-US')
  screen = await openStandInScreen()
})

afterEach(() => {
  screen.close()
  localStorage.clear()
  sessionStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * The async form also lets promises settle between the timers, which the loop needs to get from
 * one step to the next.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)
const moves = () => screen.state.movePairList.value.map(({ move }) => move)

describe('analysing', () => {
  beforeEach(() => screen.loop.onToolBtnClick('analyze'))

  // A new search begins only after the old one has answered its stop with a bestmove. That answer,
  // b2e2 here, belongs to the position before and is not played.
  it('searches the shown position, and rests with its screen', async () => {
    expect(screen.searches()).toEqual(['start', 'go'])
    await screen.play('h2e2')
    await screen.say('bestmove b2e2')
    expect(screen.searches()).toEqual(['stop', 'h2e2', 'go'])

    // An inactive view wants no search, so a lone stop goes out. The position is sent again once
    // the view is back.
    screen.viewInactive.value = true
    await screen.settle()
    await screen.say('bestmove h9g7')
    await wait(1000)
    expect(screen.searches()).toEqual(['stop'])
    screen.viewInactive.value = false
    await screen.settle()
    expect(screen.searches()).toEqual(['h2e2', 'go'])
    expect(moves()).toEqual(['h2e2'])
  })

  it('searches none of a hundred positions that pass by under a key, but the last one', async () => {
    // These four moves bring the pieces back to where they stood, so 25 rounds give a hundred
    // legal moves to undo.
    await screen.play(...Array.from({ length: 25 }, () => ['h2e2', 'h7e7', 'e2h2', 'e7h7']).flat())
    await screen.say('bestmove h2e2')
    // Each call hands out only what was sent since the last one, so a bare call like this drops
    // what has come so far.
    screen.searches()
    for (let step = 0; step < 100; step += 1) {
      screen.game.undoMove()
      await wait(33)
      // The engine is free again at every step, so it is the short time between steps, not a busy
      // engine, that keeps searches from starting.
      screen.latest().say('bestmove h2e2')
    }
    await wait(300)
    expect(screen.searches()).toEqual(['stop', 'start', 'go'])
  })

  // An analysis that ends by itself is remembered as ended. Leaving the position forgets that, so
  // after h2e2 and back the start is searched again. Its bestmove is never played, as an analysis
  // doesn't apply moves.
  it('does not repeat an analysis that ended, until the position comes back', async () => {
    await screen.say('bestmove h2e2')
    await wait(1000)
    expect(screen.searches()).toEqual(['start', 'go'])
    expect(moves()).toEqual([])
    await screen.play('h2e2')
    screen.game.undoMove()
    await screen.settle()
    await screen.say('bestmove h9g7')
    await wait(1000)
    expect(screen.searches()).toEqual(['h2e2', 'go', 'stop', 'start', 'go'])
  })

  // After undo and redo the FEN with its moves is the same as before. Only the epoch, raised at
  // once by each step, tells the new request from the running one.
  it('begins anew when the board is back before the engine has heard of the step', async () => {
    await screen.play('h2e2')
    await screen.say('bestmove b2e2')
    screen.searches()
    screen.game.undoMove()
    screen.game.redoMove()
    await screen.settle()
    await screen.say('bestmove h9g7')
    await wait(300)
    expect(screen.searches()).toEqual(['stop', 'h2e2', 'go'])
  })

  it('keeps a banned move away until the board leaves the position', async () => {
    await screen.say('info depth 9 multipv 1 score cp 30 pv h2e2 h9g7')
    screen.loop.onToolBtnClick('banMove')
    expect(screen.loop.banMoves.value).toEqual(['h2e2'])
    await screen.say('bestmove h2e2')
    // The first four entries are the start and go of the old search, its stop, and the start sent
    // anew.
    const [, , , , go] = screen.searches()
    expect(go).toMatch(/^go searchmoves /)
    expect(go).not.toContain('h2e2')
    // Two words for "go searchmoves", then 43 moves: red has 44 at the start, and h2e2 is banned.
    expect(go.split(' ')).toHaveLength(2 + 43)

    await screen.play('b2e2')
    screen.game.undoMove()
    await screen.settle()
    expect(screen.loop.banMoves.value).toEqual([])
  })

  // No second go is needed for the move: the running analysis is stopped and its bestmove played.
  // Then the analysis goes on in the new position.
  it('plays the best move so far when it is told to move', async () => {
    await screen.say('info depth 9 score cp 30 pv h2e2')
    screen.loop.onToolBtnClick('goInstant')
    await wait(500)
    expect(screen.searches()).toEqual(['start', 'go', 'stop'])
    await screen.say('bestmove h2e2')
    expect(moves()).toEqual(['h2e2'])
    expect(screen.searches()).toEqual(['h2e2', 'go'])
  })

  // The position doesn't change here, yet each time it has to be sent again. After the crash that
  // happens in a second worker.
  it('searches anew after changed settings and after a crash', async () => {
    screen.loop.refreshAnalyze(true)
    await screen.say('bestmove h2e2')
    expect(screen.searches()).toEqual(['start', 'go', 'stop', 'start', 'go'])
    screen.latest().fail('abort', 'unreachable')
    await wait(400)
    await screen.answer()
    expect(screen.searches()).toEqual(['start', 'go'])
    expect(screen.workers).toHaveLength(2)
  })

  // While another owner holds the engine, neither a move on the board nor a wish for an instant
  // move may touch its job. Only the release lets the loop stop that job for a search of its own.
  it('leaves the engine to whoever has claimed it', async () => {
    const store = useEngineStore()
    store.claim('review')
    void store.engine?.cancelCurrent()
    await screen.say('bestmove h2e2')
    const job = store.engine?.search({ fen: 'other', depth: 3 })
    await screen.play('h2e2')
    screen.loop.onToolBtnClick('goInstant')
    await wait(500)
    expect(store.engine?.currentJob).toBe(job)
    expect(screen.searches()).toEqual(['start', 'go', 'stop', 'start', 'go depth 3'])
    store.release('review')
    await wait(100)
    expect(screen.searches()).toEqual(['stop'])
  })

  it.each([
    // The bishop stands where none can get to.
    ['before it is sent', '3k5/9/9/9/B8/9/9/9/9/4K4 w'],
    ['when the engine refuses it', '3k5/9/9/9/9/9/9/9/9/4K4 w'],
  ])('searches no impossible position: %s', async (_, fen) => {
    screen.game.newGame(fen)
    await screen.settle()
    await screen.say('bestmove h2e2')
    await wait(300)
    screen.latest().say('info string ERROR command=position code=invalid_fen message=Invalid FEN.')
    await screen.say('bestmove (none)')
    screen.searches()
    // Long enough for repeated attempts to show: there must be no further search and no second
    // toast, only the lasting obstacle.
    await wait(3000)
    expect(screen.searches()).toEqual([])
    expect(showFailToast).toHaveBeenCalledOnce()
    expect(screen.loop.obstacle.value).toContain('position')
  })
})

describe('playing', () => {
  // The engine has black, so nothing is searched while red is to move. An instant move is played
  // for red as well, and black's answer then follows from the mode.
  it('answers the moves of the user, and only those', async () => {
    screen.loop.onToolBtnClick('play_black')
    await wait(1000)
    expect(screen.searches()).toEqual([])
    await screen.play('h2e2')
    await screen.say('bestmove h9g7 ponder h0g2')
    await wait(1000)
    expect(moves()).toEqual(['h2e2', 'h9g7'])
    expect(screen.searches()).toEqual(['h2e2', GO_MOVE])

    screen.loop.onToolBtnClick('goInstant')
    await screen.say('bestmove h0g2')
    expect(moves()).toEqual(['h2e2', 'h9g7', 'h0g2'])
    expect(screen.searches()).toEqual(['h2e2 h9g7', GO_MOVE, 'h2e2 h9g7 h0g2', GO_MOVE])
  })

  it('plays both sides without a pause', async () => {
    screen.loop.onToolBtnClick('play_red')
    screen.loop.onToolBtnClick('play_black')
    for (const move of ['h2e2', 'h7e7', 'e2h2', 'e7h7', 'h2e2'])
      await screen.say(`bestmove ${move}`)
    expect(moves()).toEqual(['h2e2', 'h7e7', 'e2h2', 'e7h7', 'h2e2'])
  })

  // The move is made on the board without settling, so the engine's answer still belongs to the
  // start. Looking at the children of the start shows that h2e2 wasn't added as a variation
  // either.
  it('plays no move that was meant for a position that is gone', async () => {
    screen.loop.onToolBtnClick('play_red')
    await screen.settle()
    screen.game.makeMoveByString('b2e2')
    await screen.say('bestmove h2e2')
    screen.game.undoMove()
    await screen.settle()
    expect(screen.game.moveTree.next.map(({ move }) => move)).toEqual(['b2e2'])
  })

  // While the lookup says "waiting" the engine stays idle; "skip" hands the position over to it.
  // Once the search runs, the lookup isn't asked again.
  it('waits for the cloud database, and searches where that knows nothing', async () => {
    screen.tryKnownMove.mockReturnValue('waiting')
    screen.loop.onToolBtnClick('play_red')
    await wait(1000)
    expect(screen.searches()).toEqual([])
    screen.tryKnownMove.mockReturnValue('skip')
    await wait(100)
    screen.tryKnownMove.mockClear()
    await wait(1000)
    expect(screen.searches()).toEqual(['start', GO_MOVE])
    expect(screen.tryKnownMove).not.toHaveBeenCalled()
  })

  // It is the engine's own turn, so the ban hits a suggestion and not a played reply. Playing b2e2
  // leaves the position, which drops the ban, and the undo doesn't bring it back.
  it('may play a refused move when the position comes back', async () => {
    screen.loop.onToolBtnClick('play_red')
    await wait(200)
    await screen.say('info depth 9 multipv 1 score cp 30 pv h2e2 h9g7')
    screen.loop.onToolBtnClick('banMove')
    expect(screen.loop.banMoves.value).toEqual(['h2e2'])
    await screen.say('bestmove h2e2')
    await screen.say('bestmove b2e2')
    screen.game.undoMove()
    await screen.settle()
    expect(screen.loop.banMoves.value).toEqual([])
  })

  it('takes its reply back for another one, as long as there is one', async () => {
    // Black's king has two squares.
    screen.game.newGame('3k5/9/9/9/9/9/9/9/R8/5K3 w')
    screen.loop.onToolBtnClick('play_black')
    await wait(200)
    await screen.play('a1a2')
    screen.searches()
    await screen.say('bestmove d9d8')
    screen.loop.onToolBtnClick('banMove')
    // Read without any wait: the new search goes out at the tap itself. With d9d8 banned, d9e9 is
    // all that is left.
    expect(screen.searches()).toEqual(['a1a2', `${GO_MOVE} searchmoves d9e9`])
    await screen.say('bestmove d9e9')
    // Banning d9e9 too would leave no move, so the reply stays on the board and a toast says why.
    screen.loop.onToolBtnClick('banMove')
    await wait(1000)
    expect(moves()).toEqual(['a1a2', 'd9e9'])
    expect(showToast).toHaveBeenCalledOnce()
    expect(screen.searches()).toEqual([])
  })
})

// After h2e2 it is the engine's turn, but an answer is already in the game. Searching there would
// replace the line that the user is looking at.
it('leaves the game to whoever goes back through it, until a move is wanted there', async () => {
  screen.loop.onToolBtnClick('play_black')
  await wait(200)
  await screen.play('h2e2')
  await screen.say('bestmove h9g7')
  await screen.play('h0g2')
  await wait(300)
  await screen.say('bestmove i9h9')
  screen.searches()
  screen.game.gotoStart()
  screen.game.redoMove()
  await wait(1000)
  expect(screen.searches()).toEqual([])
  expect(moves()).toEqual(['h2e2', 'h9g7', 'h0g2', 'i9h9'])

  // The ban takes back h9g7, the reply that follows in the game, and asks for another one although
  // the user is looking back.
  screen.loop.onToolBtnClick('banMove')
  const [, go] = screen.searches()
  expect(go).toMatch(/^go .* searchmoves /)
  expect(go).not.toContain('h9g7')
  await screen.say('bestmove b9c7')
  expect(moves()).toEqual(['h2e2', 'b9c7'])

  screen.game.gotoStart()
  await screen.play('h2e2')
  await wait(300)
  // A move played by the user wants an answer again, even when it was in the tree before. No
  // searchmoves are named this time, so h9g7 is allowed once more.
  expect(screen.searches()).toEqual(['h2e2', GO_MOVE])
})

// A start whose moves have no reply and no note doesn't count as looking back, so the engine opens
// again. Once b2e2 has been answered by h9g7, going to the start leaves it at rest.
it('begins anew when its first move is taken back before anybody has answered it', async () => {
  screen.loop.onToolBtnClick('play_red')
  await wait(200)
  await screen.say('bestmove h2e2')
  screen.searches()
  screen.game.undoMove()
  await wait(300)
  expect(screen.searches()).toContain(GO_MOVE)
  await screen.say('bestmove b2e2')
  await screen.play('h9g7')
  screen.game.gotoStart()
  screen.searches()
  await wait(1000)
  expect(screen.searches()).toEqual([])
})

// Other replies may replace the one taken back, but a comment of the user must not be lost with
// it, so the node stays as a sibling.
it('leaves a reply with a note among the moves when it finds another one', async () => {
  screen.loop.onToolBtnClick('play_black')
  await wait(200)
  await screen.play('h2e2')
  await screen.say('bestmove h9g7')
  const reply = screen.game.moveTree
  reply.comment = 'The usual one'
  screen.loop.onToolBtnClick('banMove')
  await screen.say('bestmove b9c7')
  expect(moves()).toEqual(['h2e2', 'b9c7'])
  expect(screen.game.moveTree.getSiblings()).toContain(reply)
})

describe('the end of a game', () => {
  // In both cases one rook guards d8 and e9 is covered. On a9 the other rook gives check, which
  // makes it mate; on a8 it doesn't, so the king on d9 is only out of moves.
  it.each([
    ['mate', MATE_IN_ONE, 'a1a9', 'Black is checkmated'],
    ['stalemate', '3k5/9/4R4/9/9/9/9/9/R8/4K4 w', 'a1a8', 'Black is stalemated'],
  ])('is told as %s', async (_, fen, move, text) => {
    screen.game.newGame(fen)
    screen.loop.onToolBtnClick('play_black')
    await wait(200)
    await screen.play(move)
    await screen.say('bestmove (none)')
    await wait(1000)
    expect(showFailToast).toHaveBeenCalledExactlyOnceWith(text)
    expect(screen.loop.engineThinkingMode.value).toBe('off')
  })

  // The engine plays red and mates by itself. The toast comes right after its move, without
  // black's position getting an answer from the engine.
  it('is told to the user who lost', async () => {
    screen.game.newGame(MATE_IN_ONE)
    screen.loop.onToolBtnClick('play_red')
    await screen.say('bestmove a1a9')
    expect(showFailToast).toHaveBeenCalledExactlyOnceWith('Black is checkmated')
  })

  // The king can't go to d8, which the rook on i8 covers. Such an answer must end the game like
  // "(none)" does, without another search or a second toast.
  it('is told once when the engine names a move that nobody can play', async () => {
    screen.game.newGame(MATE_IN_ONE)
    screen.loop.onToolBtnClick('play_black')
    await wait(200)
    await screen.play('a1a9')
    screen.searches()
    await screen.say('bestmove d9d8')
    await wait(1000)
    expect(screen.searches()).toEqual([])
    expect(showFailToast).toHaveBeenCalledExactlyOnceWith('Black is checkmated')
  })

  // The engine claims to have no move at the start, but the board decides: as long as legal moves
  // exist, nobody is said to have lost.
  it('is never told while there are moves', async () => {
    screen.loop.onToolBtnClick('play_red')
    await screen.say('bestmove (none)')
    expect(showFailToast).not.toHaveBeenCalled()
  })
})

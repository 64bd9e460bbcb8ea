// @vitest-environment happy-dom
import { showFailToast, showSuccessToast, showToast } from 'vant'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { legalMoveList } from '@/core/kestrune/rules/rules'
import { lineThroughNode } from '@/core/tree/treeWalk'
import { useEngineStore } from '@/engine/engineStore'
import { useSettingsStore } from '@/stores/settings'
import { openStandInScreen } from '../../../tests/support/standInScreen'
import { useTreeEdits } from './game/useTreeEdits'

// With spy, the real modules stay in use and their calls are recorded.
vi.mock('vant', { spy: true })
vi.mock('@/engine/builds/createEngineWorker', { spy: true })
vi.mock('@/engine/files/engineAssets', { spy: true })

/**
 * Four moves make five positions, hence the five entries in the lists expected below. Index 0 is
 * the start and index 4 the position after the last move.
 */
const MOVES = ['h2e2', 'h9g7', 'h0g2', 'i9h9']

/**
 * Stands in for opening the results, and tells a run that came to its end from one that was broken
 * off.
 */
const openResults = vi.fn()
let screen: Awaited<ReturnType<typeof openStandInScreen>>
let settings: ReturnType<typeof useSettingsStore>

beforeEach(async () => {
  // Comes before the screen is opened, so that timers set while it opens are on the fake clock
  // too.
  vi.useFakeTimers()
  for (const method of ['log', 'warn', 'error'] as const) {
    vi.spyOn(console, method).mockImplementation(() => {})
  }
  vi.mocked(showToast).mockReset()
  vi.mocked(showFailToast).mockReset()
  vi.mocked(showSuccessToast).mockReset()
  screen = await openStandInScreen()
  settings = useSettingsStore()
  settings.uiSettings.autoAnalyzeMode = 'quick'
  screen.gameAnalysis.results.value = {
    hasAnalysisResult: () => false,
    openAnalysisResults: openResults.mockReset(),
  }
  await screen.play(...MOVES)
})

afterEach(() => {
  screen.close()
  localStorage.clear()
  sessionStorage.clear()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/**
 * The async variant lets promise callbacks run between timers, which a run that awaits the engine
 * needs to get on.
 */
const wait = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/** The first of the moves that are asked for. */
function answer(fen: string, go: string): string[] {
  // A command ending in "searchmoves a0a1 b0b1" is answered with a0a1. Without that part, the
  // first legal move of the position serves.
  const move = go.split('searchmoves ')[1]?.split(' ')[0] ?? legalMoveList(fen)[0]
  return [`info depth 16 score cp 20 nodes 9 time 1 pv ${move}`, `bestmove ${move}`]
}

/** Has the engine answer until it comes to a position of the game, and stay silent so many times. */
function thinkUpTo(ply: number, silences = Infinity) {
  // Taken once, so the engine falls silent at this position even if the game on the board changes
  // later.
  const fen = line()[ply].getFen()
  let left = silences
  screen.thinkBy((searched, go) => {
    if (searched !== fen || left === 0) return answer(searched, go)
    // With one silence, the first search of the position gets no reply and the next one is
    // answered. With the default the position is never answered.
    left -= 1
    return []
  })
}

/** The worker ends with whatever it was doing, and another one takes its place. */
async function replaceWorker() {
  useEngineStore().engine?.restartWorker()
  await wait(0)
  await screen.answer()
  await wait(1000)
}

async function start() {
  screen.gameAnalysis.wholeGame.openAutoAnalyzeDialog()
  // Not awaited: the run goes on only while the fake clock is moved, so waiting here for its end
  // would block.
  void screen.gameAnalysis.wholeGame.startAutoAnalyze()
  await wait(1000)
}

/**
 * Reads the tree anew at each call, so after a new game it gives the nodes of that one. Tests that
 * need the old nodes keep them beforehand.
 */
const line = () => lineThroughNode(screen.game.moveTree)
const scored = () => line().map(({ scoreInfo }) => Boolean(scoreInfo))
const storedEngineSettings = () =>
  JSON.parse(localStorage.getItem('pikafish_settings') ?? '{}').engine_settings
const isRunning = () => screen.gameAnalysis.isRunning()

it('searches every position from the last one on, and gives the engine back as it was', async () => {
  const own = { Threads: 3, MultiPV: 4 }
  Object.assign(settings.engineSettings, own)
  const searched: string[] = []
  screen.thinkBy((fen, go) => {
    searched.push(fen)
    // Saves in the middle of the run, while MultiPV is lowered for the search. The stored settings
    // must still hold the user's own values, as checked below.
    settings.save()
    return answer(fen, go)
  })
  // Takes away what was sent while the screen opened, so that the later list holds the commands of
  // the run alone.
  screen.latest().takeCommands()
  await start()

  const positions = line().map((node) => node.getFen())
  // The search goes from the last position back to the first.
  expect(searched).toEqual(positions.toReversed())
  expect(line().every(({ scoreInfo }) => scoreInfo?.depth === 16)).toBe(true)
  expect(screen.game.moveTree.classification).not.toBeNull()
  expect(openResults).toHaveBeenCalledOnce()

  const said = screen.latest().takeCommands()
  // The run narrows the engine to one line and clears its hash, then sends the user's own values
  // again when it ends.
  expect(said.filter((command) => /Threads|MultiPV|Clear/.test(command))).toEqual([
    'setoption name MultiPV value 1',
    'setoption name Clear Hash',
    'setoption name Threads value 3',
    'setoption name MultiPV value 4',
  ])
  expect(settings.engineSettings).toMatchObject(own)
  expect(storedEngineSettings()).toMatchObject(own)
  // Once the run is over, a change by the user must reach the storage again.
  settings.engineSettings.MultiPV = 2
  settings.markChanged()
  expect(storedEngineSettings().MultiPV).toBe(2)
})

it.each([
  ['once', 1, [true, true, true, true, true]],
  ['twice', 2, [true, true, false, true, true]],
])('goes on after the engine died %s over a position', async (_, deaths, expected) => {
  thinkUpTo(2, deaths)
  await start()
  // The run must outlive each death. After the first, position 2 is searched again; after the
  // second it is skipped and stays without a score, while positions 1 and 0 still get theirs.
  for (let death = 0; death < deaths; death += 1) {
    expect(isRunning()).toBe(true)
    await replaceWorker()
  }
  expect(scored()).toEqual(expected)
  expect(isRunning()).toBe(false)
  expect(openResults).toHaveBeenCalledOnce()
})

it.each(['quick', 'thorough'])('replaces an engine that fell silent in a %s run', async (mode) => {
  settings.uiSettings.autoAnalyzeMode = mode
  thinkUpTo(2, 1)
  await start()
  await screen.say('info depth 5 score cp 9 pv b2e2')
  const { length } = screen.workers
  // No new worker may come within 11 seconds of the engine's last line, but one must be there
  // after 13.
  await wait(11_000)
  expect(screen.workers).toHaveLength(length)
  await wait(2000)
  expect(screen.workers).toHaveLength(length + 1)
  await screen.answer()
  await wait(1000)
  expect(scored()).toEqual([true, true, true, true, true])
})

it('ends when the engine has given up', async () => {
  // Position 2 is never answered, so the run can end only because the engine gave up.
  thinkUpTo(2)
  await start()
  useEngineStore().engine?.GiveUpEvent?.('crash')
  useEngineStore().engine?.restartWorker()
  await wait(1000)
  expect(isRunning()).toBe(false)
  expect(showFailToast).toHaveBeenCalledWith('引擎尚未就绪')
})

it.each([
  ['the user', () => screen.gameAnalysis.wholeGame.cancelAutoAnalyze(), true],
  ['a move', () => screen.play('b2d2'), false],
  ['another game', () => screen.game.newGame(), false],
  ['another screen', () => (screen.viewInactive.value = true), false],
  ['the toolbar', () => screen.loop.onToolBtnClick('analyze'), false],
])('is ended by %s, and keeps what was found', async (_, end, isTold) => {
  settings.engineSettings.MultiPV = 4
  thinkUpTo(2)
  await start()
  // Kept from before the end, since a new game puts other nodes on the board.
  const nodes = line()
  const { findings } = screen.state
  // Positions 4 and 3 are done, and the run hangs at position 2.
  expect(findings.value).toBe(2)
  await end()
  await screen.settle()
  // A late answer to the search that was broken off. It must not give position 2 a score.
  await screen.say('info depth 30 score cp 90 pv a0a1', 'bestmove a0a1')
  await wait(100)

  expect(isRunning()).toBe(false)
  expect(nodes.map(({ scoreInfo }) => Boolean(scoreInfo)).slice(2, 5)).toEqual([false, true, true])
  // Only a cancellation by the user is confirmed with a message.
  expect(vi.mocked(showToast).mock.calls).toEqual(isTold ? [['棋谱分析已取消']] : [])
  expect(openResults).not.toHaveBeenCalled()
  expect(settings.engineSettings.MultiPV).toBe(4)
  // Another game has no changes yet.
  const isSameGame = line()[0] === nodes[0]
  // Nodes are compared by identity. In the same game the count has grown by one when the run ends;
  // after newGame it stays at 2.
  expect(findings.value).toBe(isSameGame ? 3 : 2)
})

it('gives the engine back when its screen goes', async () => {
  settings.engineSettings.MultiPV = 4
  thinkUpTo(2)
  await start()
  screen.close()
  // Checked without any waiting: closing the screen has to restore the setting at once.
  expect(settings.engineSettings.MultiPV).toBe(4)
})

it('goes on when moves are joined from another device', async () => {
  thinkUpTo(2)
  await start()
  const elsewhere = new Xiangqi()
  // Differs from the first move of the game, so joining adds a second branch at the root while
  // position 2 is still being searched.
  elsewhere.makeMoveByString('b2e2')
  useTreeEdits(screen.state).joinGame(elsewhere.moveTree.getRoot(), { withWork: true })
  await screen.settle()
  await screen.say('info depth 16 score cp 20 pv b2e2', 'bestmove b2e2')
  await wait(1000)
  expect(screen.game.moveTree.getRoot().next).toHaveLength(2)
  expect(scored()).toEqual([true, true, true, true, true])
})

it('lets the user step through the game meanwhile', async () => {
  thinkUpTo(2)
  await start()
  screen.game.undoMove()
  screen.loop.onToolBtnClick('goInstant')
  await wait(100)
  expect(isRunning()).toBe(true)
  // Undoing only steps back. The moves ahead stay in the line, so the run keeps all of its
  // positions.
  expect(line()).toHaveLength(MOVES.length + 1)
})

it('only marks the moves of a game that is searched already', async () => {
  for (const node of line()) {
    // Depth 16 with a score and a candidate counts as searched, so the run has nothing to ask the
    // engine and goes straight to marking the moves.
    node.scoreInfo = { depth: 16, score: { cp: 20 } }
    node.engineMoves = [{ move: 'a0a1', score: { cp: 20 } }]
  }
  await start()
  expect(screen.game.moveTree.classification).not.toBeNull()
  expect(showSuccessToast).toHaveBeenCalledWith('没有需要分析的局面')
})

it.each([
  ['a mate', '3k5/9/9/9/9/9/9/9/R8/4K4 w', 'a1d1'],
  ['a stalemate', '3k5/9/4P4/9/9/9/9/9/9/4K4 w', 'e7e8'],
])('knows %s without the engine', async (_, fen, move) => {
  // In the first case the rook on d1 checks the king on d9, which can't step to e9 because it
  // would face the other king along the open file. In the second, the pawn on e8 covers both d8
  // and e9 without giving check, and having no move loses in xiangqi.
  screen.game.newGame(fen)
  await screen.play(move)
  const searched: string[] = []
  screen.thinkBy((position, go) => {
    searched.push(position)
    return answer(position, go)
  })
  await start()
  expect(screen.game.moveTree.scoreInfo?.score).toEqual({ mate: 0 })
  // The final position gets its score from the rules, so the engine sees only the one before it.
  expect(searched).toEqual([fen])
})

it('tells why the engine takes none of the positions', async () => {
  // The elephant stands on a5, beyond the river, where it can never get by the rules.
  screen.game.newGame('3k5/9/9/9/B8/9/9/9/9/4K4 w')
  await screen.play('e0e1')
  screen.thinkBy(answer)
  await start()
  // Two positions are refused, yet the user is told once.
  expect(vi.mocked(showFailToast).mock.calls.flat()).toEqual([
    expect.stringContaining('引擎不支持该局面'),
  ])
  expect(scored()).toEqual([false, false])
  expect(openResults).not.toHaveBeenCalled()
})

describe('all candidates of a position', () => {
  // Caps the candidates at three for each position, which is the length expected of the lists
  // below, whatever MultiPV says.
  beforeEach(() => Object.assign(settings.uiSettings, { thoroughMaxMoves: 3 }))

  it('are found one by one, over the whole game', async () => {
    settings.uiSettings.autoAnalyzeMode = 'thorough'
    settings.engineSettings.MultiPV = 4
    screen.thinkBy(answer)
    await start()
    expect(line().map(({ engineMoves }) => engineMoves?.length)).toEqual([3, 3, 3, 3, 3])
    expect(line().every(({ thoroughDepth }) => thoroughDepth === 16)).toBe(true)
    expect(openResults).toHaveBeenCalledOnce()
    expect(useEngineStore().owner).toBeNull()
    expect(screen.latest().takeCommands().at(-1)).toBe('setoption name MultiPV value 4')
  })

  it('give the game its marks also when the search for great moves is ended', async () => {
    settings.uiSettings.autoAnalyzeMode = 'thorough'
    // Maps each position to the move played from it. The last one has none and gets the plain
    // answer.
    const played = new Map(line().map((node) => [node.getFen(), node.next.at(0)?.move]))
    screen.thinkBy((fen, go) => {
      // Leaves this search unanswered, so that the run is still going when it is cancelled.
      if (go === 'go depth 6') return []
      const best = go.includes('searchmoves') ? null : played.get(fen)
      // In a search without searchmoves the played move scores 600, while the other candidates get
      // 20 from answer. That makes it stand far above the rest.
      return best ? [`info depth 16 score cp 600 pv ${best}`, 'bestmove x'] : answer(fen, go)
    })
    await start()
    expect(isRunning()).toBe(true)
    screen.gameAnalysis.wholeGame.cancelAutoAnalyze()
    await screen.say('bestmove a0a1')
    await wait(100)
    expect(isRunning()).toBe(false)
    // The root was reached by no move, so it alone has no mark.
    expect(line().map(({ classification }) => classification !== null)).toEqual([
      false,
      ...MOVES.map(() => true),
    ])
  })

  it('are searched again where the engine died before it had them all', async () => {
    settings.uiSettings.autoAnalyzeMode = 'thorough'
    let searches = 0
    // Only the second search goes unanswered, so the engine dies when the last position has one of
    // its three candidates.
    screen.thinkBy((fen, go) => ((searches += 1) === 2 ? [] : answer(fen, go)))
    await start()
    // An incomplete list isn't kept on the node, or the position would pass for finished and not
    // be searched again.
    expect(screen.game.moveTree.engineMoves).toBeNull()
    await replaceWorker()
    expect(line().map(({ engineMoves }) => engineMoves?.length)).toEqual([3, 3, 3, 3, 3])
  })

  it('are looked for by the newest search alone, which gives the engine back', async () => {
    const { thorough } = screen.gameAnalysis
    const [first, second] = line()
    const store = useEngineStore()
    // The first position stays silent, which leaves the older search hanging when the newer one
    // begins.
    screen.thinkBy((fen, go) => (fen === first.getFen() ? [] : answer(fen, go)))
    const older = thorough.thoroughAnalyzeNode(first, { reason: 'panel' })
    await wait(100)
    const newer = thorough.thoroughAnalyzeNode(second, { reason: 'panel' })
    await screen.say('bestmove a0a1')
    expect(await older).toBeNull()
    // The older search has ended with null, but must not release the engine that the newer one
    // still needs.
    expect(store.owner).toBe('thorough')
    await wait(100)
    expect(await newer).toHaveLength(3)
    expect(first.engineMoves).toBeNull()
    expect(store.owner).toBeNull()
  })

  it('keep the engine no longer once another game is on the board', async () => {
    screen.thinkBy(() => [])
    void screen.gameAnalysis.thorough.thoroughAnalyzeNode(line()[0], { reason: 'panel' })
    await wait(100)
    screen.game.newGame()
    await screen.settle()
    // The engine's answer comes after the game has changed. The search has to let go of the engine
    // all the same.
    await screen.say('info depth 9 score cp 9 pv a0a1', 'bestmove a0a1')
    await wait(100)
    expect(useEngineStore().owner).toBeNull()
  })

  it('wait until the analysis of the game is over', async () => {
    thinkUpTo(2)
    await start()
    const [node] = line()
    // Refused with null while the run holds the engine, and the run itself goes on undisturbed.
    expect(await screen.gameAnalysis.thorough.thoroughAnalyzeNode(node)).toBeNull()
    expect(showToast).toHaveBeenCalledWith('正在分析棋谱...')
    expect(isRunning()).toBe(true)
  })
})

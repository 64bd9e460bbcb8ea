// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type App, createApp } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { UNANALYSED } from '@/core/evaluation/nodeAnalysis'
import { Xiangqi } from '@/core/game/xiangqi'
import type { GameRecord, ServerRecordPatch } from '@/core/records/gameRecord'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import { walkPreOrder } from '@/core/tree/treeWalk'
import { OPEN_RECORD_KEY } from '@/services/boardTexts'
import { HttpError } from '@/services/httpRequest'
import { collectionsApi } from '@/services/records/collectionsApi'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useAuthStore } from '@/stores/auth'
import { recordRoute } from '@/stores/reading/readingRoutes'
import { useRecordChangesStore } from '@/stores/recordChanges'
import { openFirstBoard } from '../game/openFirstBoard'
import { type GameState, useGameState } from '../game/useGameState'
import { useTreeEdits } from '../game/useTreeEdits'
import { useGameKeeper } from '../saving/useGameKeeper'
import { useKeptBoard } from '../saving/useKeptBoard'
import { type LastKept, useLastKept } from '../saving/useLastKept'
import { getContentForCloud } from './recordContent'
import { type CloudRecord, useCloudRecord } from './useCloudRecord'
import { useRecordIdentity } from './useRecordIdentity'

const MINE = '00000000-0000-4000-8000-000000000001'
const OTHER = '00000000-0000-4000-8000-000000000002'
const USER = 'user'

/** Records are opened each by itself. */
const noReading = {
  // Hands the id back as it came, so a test that opens a record by its route gets exactly the one
  // it named.
  resolveReadingTarget: async ({ recordId }: { recordId: string | null }) => recordId,
  isReadingTargetCurrent: () => true,
  readQueuedRecord: gameRecordsApi.detail,
  isQueuedLong: () => false,
  readingLoaded() {},
  cancelReadingRequests() {},
  noteRecentView() {},
  leaveReadingForNewBoard() {},
}

/**
 * openScreen assigns these anew, so after killPage the names mean the new page. A test that takes
 * something out of `record` or `state` beforehand still holds the closed page's object.
 */
let app: App
let state: GameState
let record: CloudRecord
let lastKept: LastKept
let keeper: ReturnType<typeof useGameKeeper>
/**
 * The screen gets this and isAnalysing through closures, so a test may set them at any time, also
 * with the page already open. They outlast killPage; beforeEach sets them back.
 */
let fromLibrary = false
let isAnalysing = false
/** The records of the server, which lets only those write over a game who know its last state. */
let kept: Map<string, GameRecord & { mark?: string; before?: number }>
/** Holds the server's answers back while it is set; the requests are carried out all the same. */
let holdAnswers: Promise<unknown> | null = null
/**
 * With lost answers the server has carried the request out and the client can't know it. Lost
 * requests concern updates alone and leave `kept` untouched; records can still be read then.
 */
let loseAnswers = false
let loseRequests = false

const reply = async (answer: GameRecord | undefined, msg = '') => {
  // Copied before the wait: a held answer tells the state at the time of the request, whatever
  // happens to the record meanwhile. The copy also keeps the client from sharing objects with the
  // server's map.
  const data = structuredClone(answer ?? null)
  // Each call waits for the promise that was set when it was made. Putting null into holdAnswers
  // later lets new requests through at once, while those under way go on waiting for the old
  // promise.
  await holdAnswers
  // Looked at only after the wait, so it is the flag's value at the release that decides whether a
  // held answer gets lost.
  if (loseAnswers) throw new HttpError('ERR_NETWORK', 'lost')
  return { status: 200, data: { code: data ? 0 : 1, msg, data } }
}

function updateOnServer({
  id,
  content,
  version,
  after_marks = [],
  save_mark,
  ...info
}: ServerRecordPatch) {
  const old = kept.get(id)
  if (loseRequests) return Promise.reject(new HttpError('ERR_NETWORK', 'lost'))
  if (!old) return reply(undefined)
  // Lets a client go on whose last answer got lost. A save sent with version 1 makes version 2,
  // with `before` 1 and its mark. The client still sends version 1, and gets through if its
  // after_marks name that mark. A change by another device sets the mark to 'other', so the same
  // request is then refused.
  const isAfterOwn = version === old.before && after_marks.includes(old.mark ?? '')
  const isKnown = version === old.version || isAfterOwn
  // Only moves need a known version. A title or a visibility is taken over from any request and
  // doesn't raise the version.
  if (content && !isKnown) return reply(undefined, 'changed elsewhere')
  Object.assign(old, info)
  if (content) {
    // `before` takes the version that was sent, not the one written over. After two lost answers
    // in a row the record has version 3 and `before` 1, so a client that is still at 1 gets
    // through once more.
    Object.assign(old, { content, version: old.version + 1, before: version, mark: save_mark })
  }
  // The answer to a save names the new version and the other fields, but leaves the moves out.
  const { content: _content, ...saved } = old
  return reply(saved)
}

/** As another device would: it has the newest state before it changes something. */
function changeElsewhere(id: string, change: (game: Xiangqi) => void) {
  const old = kept.get(id)
  if (!old?.content) throw new Error('No such record')
  const game = new Xiangqi()
  // Opens the game at the place it was saved with, so a move made by `change` follows the move
  // that was looked at then. For OTHER as it is set up, that is b9c7.
  game.openStoredGame(JSON.stringify(old.content), JSON.stringify(old.content.ptr))
  change(game)
  // The version rises without a new `before`, and the mark is none that this client has sent. Its
  // next save with the old version is therefore refused until it has met the newer state.
  Object.assign(old, { content: getContentForCloud(game), version: old.version + 1, mark: 'other' })
}

function newRecord(id: string, moves: string[]): GameRecord {
  const game = new Xiangqi()
  // Moves are played from the starting position and the last one stays the current one, which is
  // the place that the content names. An illegal order of moves would give a shorter game than the
  // test expects.
  for (const move of moves) game.makeMoveByString(move)
  const fields = { title: id, red_player: '', black_player: '', result: '', tags: [], meta: {} }
  return {
    ...fields,
    id,
    kind: 'game',
    visibility: 'private',
    share_token: null,
    is_owner: true,
    version: 1,
    content: getContentForCloud(game),
    created_at: '',
    updated_at: '',
    cover_fen: '',
    move_count: moves.length,
  }
}

beforeEach(() => {
  // The clock has to be replaced before the screen opens, or timers started during its setup would
  // run in real time and settle couldn't move them.
  vi.useFakeTimers()
  localStorage.clear()
  sessionStorage.clear()
  fromLibrary = false
  isAnalysing = false
  holdAnswers = null
  loseAnswers = false
  loseRequests = false
  kept = new Map([
    [MINE, newRecord(MINE, ['h2e2'])],
    [OTHER, newRecord(OTHER, ['b2e2', 'b9c7'])],
  ])
  vi.spyOn(gameRecordsApi, 'detail').mockImplementation((id) => reply(kept.get(id)))
  vi.spyOn(gameRecordsApi, 'update').mockImplementation(updateOnServer)
  // Comes last, since the screen may read the device and ask the server as soon as it is set up;
  // storage, flags and records have to be ready by then.
  openScreen()
})
afterEach(() => {
  // Goes first, so that whatever the page still does on its way out meets the replaced server and
  // clock. Restoring the mocks doesn't undo vi.stubGlobal; tests that use it call
  // vi.unstubAllGlobals themselves.
  app.unmount()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

/** The game, what keeps it on the device and what keeps it on the server. */
function openScreen(userId = USER) {
  // New stores for each page, as after a real load: what a reopened page knows has to come from
  // the device or the server. The user is signed in before the app is made, because its setup
  // already needs the account.
  const pinia = createPinia()
  setActivePinia(pinia)
  const user = { id: userId }
  useAuthStore().applyLoginResponse({ access_token: 'a', refresh_token: 'r', user })
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ name: 'main', path: '/:any*', component: {} }],
  })
  app = createApp({
    setup() {
      state = useGameState()
      const { game } = state
      const opened = openFirstBoard(state, { kind: 'nothing' }, { id: userId })
      const identity = useRecordIdentity()
      lastKept = useLastKept(state, opened.boardBaseline)
      // The parts need each other: this one asks the record, the record needs this one and the
      // keeper, and the keeper needs both. Functions that look `record` and `keeper` up when
      // called break the circle. None of them may be called while the setup is still running,
      // where the name would be undefined or belong to the page before.
      const keptBoard = useKeptBoard(
        () => record.isDirty.value,
        () => {},
      )
      record = useCloudRecord({
        game,
        identity,
        lastKept,
        kept: keptBoard,
        restored: opened.record,
        applyTree: (tree, ptr) => game.openStoredGame(tree, ptr),
        applyPathQuery: () => {},
        flushLocalSave: () => keeper.flushLocalSave(),
        ...useTreeEdits(state),
        isAnalysing: () => isAnalysing,
        reading: noReading,
        opensFromLibrary: () => fromLibrary,
      })
      keeper = useGameKeeper({
        state,
        identity,
        lastKept,
        keep: keptBoard.keep,
        isAtStake: () => record.isDirty.value,
        record,
        isAnimating: () => false,
        applyPendingScoreWrites: () => {},
      })
      return () => null
    },
  })
  app.use(pinia).use(router).mount(document.createElement('div'))
}

/** The page is gone without a word, and is opened again. */
async function killPage(userId?: string) {
  // What it would still do must reach neither the device nor the server.
  const device = { ...localStorage }
  app.unmount()
  // A closed tab loses its session storage. A mere reload keeps it, which is why the test of
  // shared games has its own `reload`.
  sessionStorage.clear()
  localStorage.clear()
  for (const [key, text] of Object.entries(device)) localStorage.setItem(key, text)
  openScreen(userId)
  // Not awaited, because resuming may wait for time to pass, and here time passes only through
  // settle.
  void record.resume()
  await settle()
}

function play(...moves: string[]) {
  // Moves go on from the current one. After gotoStart or undoMove another move therefore begins a
  // variation, and one that is there already is merely gone to.
  for (const move of moves) state.game.makeMoveByString(move)
}

/** As the engine does. */
function analyse() {
  // Depth 9 on the current move is the sign of this finding. analyseStart leaves depth 12 at the
  // root, so a test can tell from the depths which of the two has survived.
  const scoreInfo = { depth: 9, score: { cp: 3 } }
  state.game.moveTree.scoreInfo = scoreInfo
  state.updateMovePairScoreInfo(state.currentMoveId.value, scoreInfo)
}

const analyseStart = (game: Xiangqi) =>
  Object.assign(game.moveTree.getRoot(), { scoreInfo: { depth: 12, score: { cp: 20 } } })

const clearFindings = (game: Xiangqi) => {
  // Writes to the nodes directly, and the state doesn't hear of it. Tests that clear the board's
  // own game raise scoreRevision afterwards.
  for (const node of walkPreOrder(game.moveTree.getRoot())) Object.assign(node, UNANALYSED)
}

/**
 * Also lets promises settle between the timers. With 0 no delay runs out, but answers that are
 * ready get through.
 */
const settle = (ms = 0) => vi.advanceTimersByTimeAsync(ms)
const movesOn = (id: string) => kept.get(id)?.content?.moveTree ?? ''
/** All nodes of the game that the server has. */
const linesOf = (id: string) => {
  // Starts with the root, whose move is empty, so index 1 is the first move. A variation follows
  // after the whole line before it. Content that can't be read gives an empty list.
  const root = moveTreeFromContent(kept.get(id)?.content)
  return root ? [...walkPreOrder(root)] : []
}
/**
 * The line that the board shows, including moves after the current one: going back doesn't shorten
 * it.
 */
const movesHere = () => state.movePairList.value.map(({ move }) => move)

it('saves a change by itself, and once more what changed in the meantime', async () => {
  await record.loadCloudRecord(MINE)
  play('h9g7')
  expect(record.cloudIconState.value).toBe('dirty')
  // The save is due between 3.9 and 4.6 seconds after the change: nothing has been sent here, and
  // after 700 ms more it is under way.
  await settle(3900)
  expect(gameRecordsApi.update).not.toHaveBeenCalled()

  let answer = () => {}
  holdAnswers = new Promise<void>((resolve) => (answer = resolve))
  await settle(700)
  expect(record.cloudIconState.value).toBe('saving')
  play('h0g2')
  answer()
  await settle()
  // The answer covers only h9g7. Had it marked the board as saved, h0g2 would never be sent. The
  // second save makes version 3.
  expect(record.cloudIconState.value).toBe('dirty')
  await settle(5000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(kept.get(MINE)).toMatchObject({ version: 3, title: MINE })
  expect(record.currentRecordTitle.value).toBe(MINE)
})

it('saves how the board is turned', async () => {
  await record.loadCloudRecord(MINE)
  state.setBoardView({ flipBoard: true })
  await settle(5000)
  expect(kept.get(MINE)?.content?.ptr.flipBoard).toBe(true)
})

it('saves what changed while a slow server was still at the last save', async () => {
  await record.loadCloudRecord(MINE)
  play('h9g7')
  let answer = () => {}
  holdAnswers = new Promise<void>((resolve) => (answer = resolve))
  await settle(5000)
  play('h0g2')
  await settle(10_000)
  // Only later requests are answered at once now; the save that is under way waits until `answer`
  // is called.
  holdAnswers = null
  answer()
  await settle(10_000)
  expect(kept.get(MINE)?.content).toEqual(getContentForCloud(state.game))
})

it('saves at once when the page is covered, where phones may end it', async () => {
  await record.loadCloudRecord(MINE)
  play('h9g7')
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  document.dispatchEvent(new Event('visibilitychange'))
  // No time passes here, so version 2 shows that the save didn't wait for its usual delay.
  await settle()
  expect(kept.get(MINE)?.version).toBe(2)
})

it.each([
  ['saved', false],
  ['changed', true],
])(
  'knows the record of a %s game again when the device has no room for its copy',
  async (_, isLate) => {
    const { setItem } = Storage.prototype
    vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, key, text) {
      // Only the record's own copy is turned away. The game's text still finds room, and has to
      // carry which record it belongs to, as writeStoredRecord hands that back when the copy can't
      // be kept.
      if (key === OPEN_RECORD_KEY) throw new DOMException('full', 'QuotaExceededError')
      setItem.call(this, key, text)
    })
    await record.loadCloudRecord(MINE)
    // In the 'changed' case the save doesn't arrive, so h9g7 exists on the device alone when the
    // page ends. In the other case the server has it already.
    loseRequests = isLate
    play('h9g7')
    await settle(5000)
    await killPage()
    expect(record.currentRecordId.value).toBe(MINE)
    expect(movesHere()).toEqual(['h2e2', 'h9g7'])
    loseRequests = false
    play('h0g2')
    await settle(5000)
    // The tree's text writes h0g2 as 7062, with the files counted from 0: h is 7 and g is 6.
    expect(movesOn(MINE)).toContain('7062')
  },
)

it('goes on with the variation that was played last, also when the game had it already', async () => {
  play('h2e2')
  state.game.gotoStart()
  play('b2e2')
  keeper.flushLocalSave()
  state.game.gotoStart()
  play('h2e2', 'h9g7')
  state.game.gotoStart()
  // b2e2 is in the tree already, so this adds no move and only changes which variation comes next
  // from the start. Without it the reopened board would show h2e2 and h9g7.
  play('b2e2')
  state.game.gotoStart()
  keeper.flushLocalSave()
  await killPage()
  expect(movesHere()).toEqual(['b2e2'])
  state.game.redoMove()
  // The order of the alternatives stays that in which they were first played, although the second
  // one is gone on with.
  expect(state.game.moveTree.getSiblings().map(({ move }) => move)).toEqual(['h2e2', 'b2e2'])
})

it('leaves a game alone that was saved while another one came onto the board', async () => {
  play('h2e2')
  const { getContent } = record.saveDialogProps.value
  const saved = { ...newRecord(MINE, []), content: getContent() ?? undefined }
  state.game.newGame()
  record.resetCloudRecord()
  // The dialog may ask about that one, too, before the answer comes.
  getContent()
  // The answer belongs to the game that the dialog was opened for. Taking it now would tie the
  // new, empty board to that record, and the next save would write over its moves.
  record.onSaveDialogSaved(saved)
  expect(record.currentRecordId.value).toBeNull()
  await record.loadCloudRecord(OTHER)
  // The same answer once more, now with a saved record on the board. It must not replace that
  // record's id, or the moves of OTHER would go to MINE.
  record.onSaveDialogSaved(saved)
  expect(record.currentRecordId.value).toBe(OTHER)
  await settle(5000)
  expect(gameRecordsApi.update).not.toHaveBeenCalled()
})

it('belongs to no record any more when that is deleted, and keeps the moves', async () => {
  await record.loadCloudRecord(MINE)
  useRecordChangesStore().removed([MINE])
  expect(record.currentRecordId.value).toBeNull()
  expect(movesHere()).toEqual(['h2e2'])
})

it('opens with the unsaved record, whatever position the address names', async () => {
  await record.loadCloudRecord(MINE)
  play('h9g7')
  keeper.flushLocalSave()
  // A second game state reads what the first has just kept on the device. The position in the
  // address would hide h9g7, which no server has yet, so the stored record goes first.
  const reopened = useGameState()
  const { record: stored } = openFirstBoard(
    reopened,
    { kind: 'position', fen: '4k4/9/9/9/9/9/9/9/9/3K5 w' },
    { id: USER },
  )
  expect(stored?.id).toBe(MINE)
  expect(reopened.movePairList.value).toHaveLength(2)
})

it('lets neither a late answer nor a late change reach the next record', async () => {
  await record.loadCloudRecord(MINE)
  play('h9g7')
  let answer = () => {}
  holdAnswers = new Promise<void>((resolve) => (answer = resolve))
  // Leaving sends the pending save of MINE first, and its answer is held. The load can't be
  // awaited yet, because it goes on only when the clock moves.
  const opened = record.loadCloudRecord(OTHER)
  await settle()
  holdAnswers = null
  // A server that doesn't answer holds the next game up only for a while.
  await settle(5000)
  await opened
  answer()
  await settle(10_000)
  // Had the late answer been taken for the record on the board, the title would be MINE and the
  // version 2. The single update is the save of MINE.
  expect(record.currentRecordMeta.value).toMatchObject({ title: OTHER, version: 1 })
  expect(record.cloudIconState.value).toBe('saved')
  expect(gameRecordsApi.update).toHaveBeenCalledOnce()
})

it('opens what was asked for last', async () => {
  let answer = () => {}
  holdAnswers = new Promise<void>((resolve) => (answer = resolve))
  const first = record.loadCloudRecord(MINE)
  await settle()
  holdAnswers = null
  await record.loadCloudRecord(OTHER)
  answer()
  await first
  expect(record.currentRecordId.value).toBe(OTHER)
  expect(movesHere()).toEqual(['b2e2', 'b9c7'])
  expect(record.recordLoading.value).toBe(false)
})

it('leaves the board alone when a game can’t be read, and never writes over that game', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await record.loadCloudRecord(MINE)
  // Makes the saved tree unreadable on the server. If the board took over the id in spite of the
  // failed load, the autosave after h9g7 would replace this text.
  Object.assign(kept.get(OTHER)?.content ?? {}, { moveTree: 'of a later version' })
  await record.loadCloudRecord(OTHER)
  expect(record.recordLoadFailed.value).toBe(true)
  expect(record.currentRecordId.value).toBe(MINE)
  play('h9g7')
  await settle(10_000)
  expect(movesOn(OTHER)).toBe('of a later version')
})

it.each([
  ['the connection is back', async () => play('h0g2')],
  ['the change was taken back', async () => state.game.deleteMove(state.game.moveTree)],
  [
    'others never arrived before the page was closed',
    async () => {
      // Now saves get lost on the way, too. The client can't tell them from the first one, which
      // did arrive, so the marks of all of them have to outlast the page; the server recognises
      // its last state by the first.
      loseRequests = true
      play('h0g2')
      await settle(20_000)
      loseRequests = false
      await killPage()
    },
  ],
])('builds on a save whose answer got lost when %s', async (_, goOn) => {
  // The client believes in version 1 while the server has 2. Taking the move back makes the board
  // equal to the last state confirmed, yet it has to be saved, since the server holds h9g7. The
  // next save gets through by its mark and makes version 3.
  await record.loadCloudRecord(MINE)
  loseAnswers = true
  play('h9g7')
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('error')
  expect(kept.get(MINE)?.version).toBe(2)
  loseAnswers = false
  await goOn()
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(kept.get(MINE)).toMatchObject({ version: 3, content: getContentForCloud(state.game) })
})

it.each<[string, () => unknown, (game: Xiangqi) => void, string[], string]>([
  [
    'with nothing new',
    () => {},
    (game) => game.makeMoveByString('h9g7'),
    ['h2e2', 'h9g7'],
    'saved',
  ],
  ['with new scores', () => analyse(), (game) => game.deleteMove(game.moveTree), [], 'saved'],
  [
    'with a move that is there, too',
    () => play('h9g7'),
    (game) => ['h9g7', 'h0g2'].forEach((move) => game.makeMoveByString(move)),
    ['h2e2', 'h9g7', 'h0g2'],
    'saved',
  ],
  [
    'with a move of its own',
    () => play('h9g7'),
    (game) => game.makeMoveByString('b9c7'),
    ['h2e2', 'h9g7'],
    'error',
  ],
])('comes back %s to a game that went on elsewhere', async (_, work, elsewhere, moves, badge) => {
  await record.loadCloudRecord(MINE)
  work()
  keeper.flushLocalSave()
  changeElsewhere(MINE, elsewhere)
  // Whatever this page does on its return, the newer text has to stay. Scores alone don't count as
  // work, so the board then follows even a deletion. With h9g7 here and b9c7 there each side lacks
  // a move of the other: the board keeps its own, and the badge shows an error.
  const newest = movesOn(MINE)
  await killPage()
  await settle(10_000)
  expect(movesHere()).toEqual(moves)
  expect(record.cloudIconState.value).toBe(badge)
  expect(movesOn(MINE)).toBe(newest)
})

it.each([
  ['while it is played on', async () => play('b9c7')],
  ['while the page was closed', async () => killPage()],
  [
    'after another device did so and went on',
    async () => {
      changeElsewhere(MINE, (game) =>
        ['h9g7', 'h0g2', 'b9c7'].forEach((move) => game.makeMoveByString(move)),
      )
      await killPage()
    },
  ],
])('brings back what a server lost that was set back to a backup %s', async (_, goOn) => {
  await record.loadCloudRecord(MINE)
  // Two saves follow, so the client is at version 3 when the server falls back to 1. A lower
  // version means that the server has lost something, not that somebody has taken the moves back.
  const backup = structuredClone(kept.get(MINE))
  for (const move of ['h9g7', 'h0g2']) {
    play(move)
    await settle(5000)
  }
  kept.set(MINE, { ...newRecord(MINE, []), ...backup })
  await goOn()
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(kept.get(MINE)?.content).toEqual(getContentForCloud(state.game))
})

it('calls nothing saved that was given up for a game that never came, and shows what is saved', async () => {
  await record.loadCloudRecord(MINE)
  loseRequests = true
  play('h9g7')
  keeper.flushLocalSave()
  await killPage()
  await record.dropChanges()
  loseAnswers = true
  await record.loadCloudRecord(OTHER)
  record.cancelRecordLoad()
  // The changes were given up in favour of OTHER, which never arrived, so h9g7 is still on the
  // board and still not on the server. Calling it saved would be wrong, also after the next start
  // without an answer.
  expect(record.cloudIconState.value).toBe('dirty')
  state.game.undoMove()
  keeper.flushLocalSave()
  await killPage()
  expect(record.cloudIconState.value).toBe('dirty')
  loseAnswers = false
  loseRequests = false
  await record.resume()
  // With the connection back, the promise to give the changes up is kept: the server's state takes
  // the board and h9g7 is gone.
  expect([movesHere(), record.cloudIconState.value]).toEqual([['h2e2'], 'saved'])
})

it('calls a game unsaved that the server has no more', async () => {
  await record.loadCloudRecord(MINE)
  kept.delete(MINE)
  await killPage()
  await settle(5000)
  expect(movesHere()).toEqual(['h2e2'])
  // The board now has the only copy of the moves, so it counts as unsaved even though nobody has
  // changed anything here.
  expect([record.cloudIconState.value, record.isDirty.value]).toEqual(['error', true])
})

it('lets an analysis go on while another device analyses the same moves and writes a note', async () => {
  await record.loadCloudRecord(MINE)
  const { moveTree } = state.game
  changeElsewhere(MINE, (game) => (game.moveTree.comment = 'solid'))
  analyse()
  await settle(20_000)
  expect([state.moveComment.value, linesOf(MINE)[1].comment]).toEqual(['solid', 'solid'])
  expect(linesOf(MINE)[1].scoreInfo?.depth).toBe(9)
  expect(record.cloudIconState.value).toBe('saved')
  // The note made version 2, so the first save from here is refused. The board takes the note over
  // and saves again, as version 3.
  expect(kept.get(MINE)?.version).toBe(3)
  // The node has to be the very same object: the engine's findings are written to it, and a
  // rebuilt tree would leave them on a node that no longer belongs to the game.
  expect(state.game.moveTree).toBe(moveTree)
})

it('keeps what another device has found in the same moves', async () => {
  await record.loadCloudRecord(MINE)
  await settle(2000)
  const scoreInfo = { depth: 9, score: { cp: 3 } }
  changeElsewhere(MINE, (game) => Object.assign(game.moveTree, { scoreInfo }))
  await record.resume()
  await settle(2000)
  await killPage()
  expect(state.game.moveTree.scoreInfo).toMatchObject(scoreInfo)
})

it('plays on while another device turns the board, and keeps its own one turned', async () => {
  await record.loadCloudRecord(MINE)
  changeElsewhere(MINE, (game) => (game.boardView = { flipBoard: true, flipHorizontal: false }))
  play('h9g7')
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(kept.get(MINE)).toMatchObject({ version: 3, content: getContentForCloud(state.game) })

  // This time the moves changed there and only the view here. The shorter game is taken over, but
  // the board stays turned as its user has it, and that view is saved.
  changeElsewhere(MINE, (game) => game.deleteMove(game.moveTree))
  state.setBoardView({ flipBoard: true })
  await settle(10_000)
  expect(movesHere()).toEqual(['h2e2'])
  expect(state.flipBoard.value).toBe(true)
  expect(kept.get(MINE)?.content).toEqual(getContentForCloud(state.game))
})

it('saves the next move where another device has analysed the game, with what both have found', async () => {
  await record.loadCloudRecord(OTHER)
  changeElsewhere(OTHER, analyseStart)
  analyse()
  play('h2h4')
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('saved')
  // Skips b2e2: `second` is b9c7, which was analysed here, and `third` the new move. Depth 12 at
  // the start comes from the other device.
  const [start, , second, third] = linesOf(OTHER)
  const depths = [start, second].map(({ scoreInfo }) => scoreInfo?.depth)
  expect([...depths, third.move]).toEqual([12, 9, 'h2h4'])
  expect(state.startScore.value.scoreInfo?.depth).toBe(12)
})

it.each<[string, (game: Xiangqi) => void, (game: Xiangqi) => void]>([
  ['elsewhere', (game) => game.makeMoveByString('h2h4'), clearFindings],
  ['here', clearFindings, (game) => game.makeMoveByString('h2h4')],
  [
    'elsewhere, while a move is deleted there',
    () => analyse(),
    (game) => {
      clearFindings(game)
      game.deleteMove(game.moveTree)
    },
  ],
])('brings no analysis back that was cleared %s', async (_, here, elsewhere) => {
  // The analysis is there before the record is loaded, so both sides know it. One that is missing
  // later on one side was therefore cleared, and a merge that simply took whatever either side has
  // would bring it back.
  changeElsewhere(OTHER, analyseStart)
  await record.loadCloudRecord(OTHER)
  changeElsewhere(OTHER, elsewhere)
  here(state.game)
  state.scoreRevision.value += 1
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(linesOf(OTHER)[0].scoreInfo).toBeNull()
  expect(state.startScore.value.scoreInfo).toBeNull()
})

it('keeps an analysis that was asked for here after another device had cleared the last one', async () => {
  changeElsewhere(OTHER, analyseStart)
  await record.loadCloudRecord(OTHER)
  changeElsewhere(OTHER, clearFindings)
  analyseStart(state.game)
  // The new finding equals the cleared one, depth and score alike, so the tree can't show that it
  // was made anew. This call says so; otherwise it would go with the old one.
  state.noteFindings()
  await settle(10_000)
  expect(linesOf(OTHER)[0].scoreInfo?.depth).toBe(12)
})

it('keeps an analysis that another device makes anew while the last one is cleared here without a network', async () => {
  changeElsewhere(OTHER, analyseStart)
  await record.loadCloudRecord(OTHER)
  loseRequests = true
  clearFindings(state.game)
  state.scoreRevision.value += 1
  await settle(10_000)
  changeElsewhere(OTHER, (game) => {
    // The score of 25 instead of 20 tells the new analysis from the one that was cleared here.
    // Clearing applies to the finding that was known at the time, not to a later one at the same
    // place.
    game.moveTree.getRoot().scoreInfo = { depth: 12, score: { cp: 25 } }
  })
  loseRequests = false
  await settle(20_000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(linesOf(OTHER)[0].scoreInfo?.score.cp).toBe(25)
})

it('keeps an analysis that the server has lost with its last days, and saves it with the next one', async () => {
  const backup = structuredClone(kept.get(OTHER))
  changeElsewhere(OTHER, analyseStart)
  await record.loadCloudRecord(OTHER)
  // The server goes back from version 2 to 1. The analysis is missing there just as after
  // clearing, but with a lower version it counts as lost and is sent again.
  kept.set(OTHER, { ...newRecord(OTHER, []), ...backup })
  analyse()
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(linesOf(OTHER)[0].scoreInfo?.depth).toBe(12)
})

it('lets an analysis go on, and keeps what it has found, when another device clears the last one', async () => {
  changeElsewhere(OTHER, analyseStart)
  await record.loadCloudRecord(OTHER)
  const root = state.game.moveTree.getRoot()
  // While the engine runs, its findings count as wanted. The tree must not be replaced under it,
  // hence the check for the same root object.
  isAnalysing = true
  changeElsewhere(OTHER, clearFindings)
  await record.resume()
  expect(state.game.moveTree.getRoot()).toBe(root)
  await settle(10_000)
  expect(linesOf(OTHER)[0].scoreInfo?.depth).toBe(12)
})

it('saves at once for somebody who has just come back to the page, after an analysis elsewhere', async () => {
  fromLibrary = true
  await record.loadCloudRecord(OTHER)
  changeElsewhere(OTHER, analyseStart)
  play('h2h4')
  // Deliberately not awaited: the question for the newest state and the save are under way at the
  // same time. The save starts from version 1 while the server has 2, and must still answer true.
  const isBack = record.resume()
  expect(await record.autoSaveCloud({ immediate: true })).toBe(true)
  await isBack
  expect(linesOf(OTHER).at(-1)?.move).toBe('h2h4')
})

it('saves a move in another variation after the page was closed and another device analysed the game', async () => {
  changeElsewhere(OTHER, (game) => {
    game.gotoStart()
    game.makeMoveByString('c3c4')
  })
  await record.loadCloudRecord(OTHER)
  // The record was saved with c3c4 as its current move, so c6c5 follows that and not b9c7. The
  // reopened page has to find the same place again in the tree that came from the server.
  play('c6c5')
  loseRequests = true
  keeper.flushLocalSave()
  changeElsewhere(OTHER, analyseStart)
  loseRequests = false
  await killPage()
  await settle(10_000)
  expect(record.cloudIconState.value).toBe('saved')
  expect(linesOf(OTHER).map(({ move }) => move)).toEqual(['', 'b2e2', 'b9c7', 'c3c4', 'c6c5'])
})

it.each<[string, (game: Xiangqi) => unknown, (game: Xiangqi) => unknown, string, string[]]>([
  [
    'a move deleted here while the engine looks at the game there',
    (game) => game.deleteMove(game.moveTree),
    analyseStart,
    'saved',
    ['', 'b2e2', 'c3c4'],
  ],
  [
    'another order made there while the engine looks at the game here',
    () => analyse(),
    (game) => {
      const root = game.moveTree.getRoot()
      // The same moves in another order: c3c4 now stands before b2e2. A comparison of the moves
      // alone would miss this, and the save from here would undo it.
      root.next = root.next.toReversed()
    },
    'saved',
    ['', 'c3c4', 'b2e2', 'b9c7'],
  ],
  [
    'the same move deleted here and there',
    (game) => game.deleteMove(game.moveTree),
    (game) => game.deleteMove(game.moveTree),
    'saved',
    ['', 'b2e2', 'c3c4'],
  ],
  [
    'a move deleted here while another is played there',
    (game) => game.deleteMove(game.moveTree),
    (game) => game.makeMoveByString('h2h4'),
    'error',
    ['', 'b2e2', 'b9c7', 'h2h4', 'c3c4'],
  ],
])('keeps %s', async (_, here, elsewhere, badge, moves) => {
  changeElsewhere(OTHER, (game) => {
    game.gotoStart()
    game.makeMoveByString('c3c4')
    // Goes back to the main line, so that b9c7 is the current move. The cases that delete the
    // current move all mean this one, here and there.
    game.gotoStart()
    game.makeMoveByString('b2e2')
    game.makeMoveByString('b9c7')
  })
  await record.loadCloudRecord(OTHER)
  changeElsewhere(OTHER, elsewhere)
  here(state.game)
  await settle(20_000)
  expect(record.cloudIconState.value).toBe(badge)
  expect(linesOf(OTHER).map(({ move }) => move)).toEqual(moves)
})

it('goes on with a note that was begun before further moves came from elsewhere', async () => {
  await record.loadCloudRecord(MINE)
  const noted = state.currentMoveId.value
  state.setMoveComment('solid', noted)
  await settle(5000)
  changeElsewhere(MINE, (game) => game.makeMoveByString('h9g7'))
  await record.resume()
  // Uses the id from before h9g7 arrived. If taking over the newer state gave the moves new ids,
  // the rest of the note would be lost or end up elsewhere.
  state.setMoveComment('solid, and quick', noted)
  await settle(5000)
  expect(linesOf(MINE).map(({ comment }) => comment)).toEqual(['', 'solid, and quick', ''])
})

it('stays with the move that is looked at when further ones come from elsewhere', async () => {
  await record.loadCloudRecord(OTHER)
  changeElsewhere(OTHER, (game) => game.makeMoveByString('h2h4'))
  state.game.undoMove()
  analyse()
  await settle(20_000)
  expect(movesHere()).toEqual(['b2e2', 'b9c7', 'h2h4'])
  expect(state.game.moveTree.move).toBe('b2e2')
})

it('saves the moves on a game of the library only when it is told to', async () => {
  fromLibrary = true
  await record.loadCloudRecord(OTHER)
  play('h2e2')
  // Going back leaves h2e2 in the tree as a new variation, so there is something to save although
  // the current move is the one that was loaded.
  state.game.undoMove()
  await settle(40_000)
  expect(gameRecordsApi.update).not.toHaveBeenCalled()
  // Watches fetch itself, since a page that is going away might send its save past the replaced
  // API. Moves that are held back must not leave this way either.
  const sent = vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response())
  window.dispatchEvent(new Event('pagehide'))
  expect(sent).not.toHaveBeenCalled()
  expect(record.cloudIconState.value).toBe('dirty')
  expect(lastKept.change.value).toBe('moves')
  state.setMoveComment('solid')
  expect(lastKept.change.value).toBe('notes')

  await killPage()
  expect(gameRecordsApi.update).not.toHaveBeenCalled()
  // Only h2e2 counts as a new move; the note doesn't. To know this after the restart, the device
  // needs the saved tree for comparison besides the one on the board.
  expect([record.holdsChanges.value, lastKept.countNewMoves()]).toEqual([true, 1])
  expect(await record.saveImmediately()).toBe(true)
  expect([record.holdsChanges.value, lastKept.countNewMoves()]).toEqual([false, 0])
})

it('holds moves back also where scores of an earlier visit wait to be saved', async () => {
  fromLibrary = true
  loseRequests = true
  await record.loadCloudRecord(OTHER)
  analyse()
  keeper.flushLocalSave()
  await killPage()
  // The record is already unsaved because of its scores. That alone doesn't say whether moves are
  // held, so the saved tree has to be kept from before h2e2, or the next page would save that move
  // by itself.
  play('h2e2')
  keeper.flushLocalSave()
  await killPage()
  expect(record.holdsChanges.value).toBe(true)
})

it('knows what the computer played while a game from a file became a record', async () => {
  play('h2e2', 'h9g7')
  state.game.gotoStart()
  play('b2e2')
  const content = record.saveDialogProps.value.getContent() ?? undefined
  // Played after the dialog took its content, so the record lacks it. The h9g7 after h2e2 is no
  // reason to count it as known: a move is told by its place in the tree. The source_file makes
  // this a record that is saved on purpose.
  play('h9g7')
  const meta = { source_file: 'Final.pgn' }
  record.onSaveDialogSaved({ ...newRecord(MINE, []), content, meta })
  expect([record.holdsChanges.value, lastKept.countNewMoves()]).toEqual([true, 1])
})

it('tells a variation that was only looked at from a change', async () => {
  changeElsewhere(OTHER, (game) => {
    game.undoMove()
    game.makeMoveByString('h9g7')
  })
  fromLibrary = true
  await record.loadCloudRecord(OTHER)
  // Going to the other variation changes which one comes next, and so the place, but no move. On a
  // game that is saved on purpose this must not ask for a save.
  state.game.gotoSibling()
  expect(record.holdsChanges.value).toBe(false)
})

it('brings the few moves back that were tried on a shared game when its page is loaded again', async () => {
  const reload = (userId?: string) => {
    // Unlike killPage this keeps the session storage and flushes nothing by hand, so the moves
    // tried have to be kept without help from the test.
    app.unmount()
    openScreen(userId)
  }
  kept.set(OTHER, { ...newRecord(OTHER, ['h2e2']), is_owner: false })
  await record.loadCloudRecord(OTHER)
  play('h9g7', 'h0g2')
  reload()
  await record.loadCloudRecord(OTHER)
  expect(movesHere()).toEqual(['h2e2', 'h9g7', 'h0g2'])
  expect([record.readonlyRecord.value?.id, lastKept.countNewMoves()]).toEqual([OTHER, 2])

  reload()
  // The owner has gone on, so the moves tried belong to a state that is no more, and the new one
  // is shown without them. They are equally gone after another game was opened, and for another
  // user.
  changeElsewhere(OTHER, (game) => game.makeMoveByString('b9c7'))
  await record.loadCloudRecord(OTHER)
  expect(movesHere()).toEqual(['h2e2', 'b9c7'])
  play('h0g2')
  await record.loadCloudRecord(MINE)
  reload()
  await record.loadCloudRecord(OTHER)
  expect(movesHere()).toEqual(['h2e2', 'b9c7'])

  play('h0g2')
  reload('somebody else')
  await record.loadCloudRecord(OTHER)
  expect(movesHere()).toEqual(['h2e2', 'b9c7'])
})

it('shows a shared game as its owner has it by now, but for what was tried on it', async () => {
  kept.set(OTHER, { ...newRecord(OTHER, ['h2e2']), is_owner: false })
  await record.loadCloudRecord(OTHER)
  const goOnElsewhere = async (move: string) => {
    changeElsewhere(OTHER, (game) => game.makeMoveByString(move))
    await record.openRouteTarget({ recordId: OTHER, path: '', spec: null })
    await settle()
  }
  await goOnElsewhere('h9g7')
  expect(movesHere()).toEqual(['h2e2', 'h9g7'])
  // The owner's new move appears in the line, but the board stays at the move that was looked at.
  // That is why b9c7 then becomes an alternative to h9g7.
  expect(state.game.moveTree.move).toBe('h2e2')
  play('b9c7')
  await goOnElsewhere('h0g2')
  expect(movesHere()).toEqual(['h2e2', 'b9c7'])
})

it('saves what was found in a shared game with the own copy', async () => {
  kept.set(OTHER, { ...newRecord(OTHER, ['h2e2']), is_owner: false })
  // MINE plays the part of the own copy here. The answer is taken now and shows the copy without
  // any analysis, so what the server has in the end was saved from this board.
  const copied = reply(kept.get(MINE)).then(({ data }) => ({ status: 200, data }))
  vi.spyOn(collectionsApi, 'forkRecord').mockReturnValue(copied)
  await record.loadCloudRecord(OTHER)
  analyse()
  state.noteFindings()
  await record.forkReadonlyRecord()
  await settle(10_000)
  expect(kept.get(MINE)?.content).toHaveProperty('analysis')
})

it('keeps in the own copy what was tried on a shared game and what its owner has added since', async () => {
  kept.set(OTHER, { ...newRecord(OTHER, ['h2e2']), is_owner: false })
  changeElsewhere(OTHER, (game) => (game.moveTree.comment = 'central'))
  await record.loadCloudRecord(OTHER)
  play('h9g7')
  state.setMoveComment('solid')
  // The copy is made from the owner's newest state, which is ahead of the one shown here. The note
  // on h2e2 wasn't touched here, so the owner's newer text wins; h9g7 with its own note is added
  // beside b9c7.
  changeElsewhere(MINE, (game) => {
    game.moveTree.comment = 'central, and quick'
    game.makeMoveByString('b9c7')
  })
  const copied = reply(kept.get(MINE)).then(({ data }) => ({ status: 200, data }))
  vi.spyOn(collectionsApi, 'forkRecord').mockReturnValue(copied)
  await record.forkReadonlyRecord()
  await settle(10_000)
  const comments = linesOf(MINE).map(({ move, comment }) => [move, comment])
  expect(comments).toEqual([
    ['', ''],
    ['h2e2', 'central, and quick'],
    ['h9g7', 'solid'],
    ['b9c7', ''],
  ])
})

it('shows a game to nobody else who signs in, and keeps what isn’t saved of it for its user', async () => {
  await record.loadCloudRecord(MINE)
  loseRequests = true
  play('h9g7')
  keeper.flushLocalSave()
  await killPage('somebody else')
  // The stored copy names its owner, so it isn't shown to another account. It mustn't be removed
  // or written over either, because h9g7 is on no server.
  expect([movesHere(), record.currentRecordId.value]).toEqual([[], null])
  await killPage()
  expect([movesHere(), record.currentRecordId.value]).toEqual([['h2e2', 'h9g7'], MINE])
})

it('asks for no name any more once another game is on the board, but while the same one goes on', async () => {
  const { showSaveDialog, openSaveDialog } = record
  play('h2e2')
  openSaveDialog()
  play('h9g7')
  await settle()
  expect(showSaveDialog.value).toBe(true)
  state.game.newGame()
  await settle()
  expect(showSaveDialog.value).toBe(false)

  await record.loadCloudRecord(OTHER)
  openSaveDialog()
  changeElsewhere(OTHER, (game) => game.makeMoveByString('h0g2'))
  await record.resume()
  // The same game went on elsewhere and was taken over while the dialog was open. It grew to three
  // moves, but remains the one that is being named.
  expect([movesHere().length, showSaveDialog.value]).toEqual([3, true])
  await record.loadCloudRecord(MINE)
  expect(showSaveDialog.value).toBe(false)
})

it('says what the server answers when it can’t save, and doesn’t blame the network', async () => {
  await record.loadCloudRecord(MINE)
  play('h9g7')
  const data = { code: 1, msg: 'The disk is full', data: null }
  // An error with an HTTP status and a message in its body: the server was reached, so its own
  // words have to be shown rather than a remark about the connection.
  const error = new HttpError('ERR_STATUS', 'HTTP status 500', { status: 500, data })
  vi.mocked(gameRecordsApi.update).mockRejectedValueOnce(error)
  expect(await record.saveImmediately()).toBe(false)
  await settle()
  expect(document.body.textContent).toContain(data.msg)
})

it('keeps no older copy where a new one finds no room', async () => {
  await record.loadCloudRecord(MINE)
  play('h9g7')
  vi.spyOn(console, 'warn').mockReturnValue()
  const device = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => device.getItem(key),
    removeItem: (key: string) => device.removeItem(key),
    // Writing fails while removing still works, as on a full device. The copy from before h9g7 has
    // to go then, or the next page would open with that older state in place of the later one.
    setItem() {
      throw new DOMException('full', 'QuotaExceededError')
    },
  })
  keeper.flushLocalSave()
  vi.unstubAllGlobals()
  expect(device.getItem(OPEN_RECORD_KEY)).toBeNull()
})

it('takes a new name from the library, but not the version of moves that were never here', async () => {
  await record.loadCloudRecord(MINE)
  changeElsewhere(MINE, (game) => game.makeMoveByString('h9g7'))
  // Version 2 includes h9g7, which this board has never seen. If the version were taken along with
  // the title, the save after b9c7 would count as up to date and wipe that move out.
  const renamed = { ...newRecord(MINE, []), title: 'Final', version: 2 }
  useRecordChangesStore().publish(renamed, { title: 'Final' })
  expect(record.currentRecordTitle.value).toBe('Final')
  const newest = movesOn(MINE)
  play('b9c7')
  await settle(10_000)
  expect(movesOn(MINE)).toBe(newest)
})

it('follows what another device says about the game, also when it is opened again', async () => {
  await record.loadCloudRecord(MINE)
  Object.assign(kept.get(MINE) ?? {}, { title: 'Semifinal' })
  await record.resume()
  expect(record.currentRecordTitle.value).toBe('Semifinal')
  Object.assign(kept.get(MINE) ?? {}, { title: 'Final', tags: ['cup'] })
  // Opening the record that is already on the board still has to ask the server about it. The
  // version stays 1, as a title and tags don't raise it, so it can't be what tells of such a
  // change.
  await record.openRouteTarget({ recordId: MINE, path: '', spec: null })
  await settle()
  await killPage()
  expect(record.currentRecordMeta.value).toMatchObject({
    title: 'Final',
    tags: ['cup'],
    version: 1,
  })
})

it('shows what became of a game since it was read ahead', async () => {
  // The answer is made right here, before h9g7 is played elsewhere, so what was read ahead is out
  // of date. Being queued for long is the sign that it has to be asked for again.
  vi.spyOn(noReading, 'readQueuedRecord').mockReturnValue(reply(kept.get(MINE)))
  vi.spyOn(noReading, 'isQueuedLong').mockReturnValue(true)
  changeElsewhere(MINE, (game) => game.makeMoveByString('h9g7'))
  await record.openRouteTarget({ recordId: MINE, path: '', spec: null })
  await settle()
  expect(movesHere()).toEqual(['h2e2', 'h9g7'])
})

it('makes a new link where another device has taken the last one back, and none to a deleted game', async () => {
  const copied = vi.fn(async () => {})
  // Without ClipboardItem the link goes through writeText, which the test can watch.
  vi.stubGlobal('ClipboardItem', undefined)
  vi.stubGlobal('navigator', { ...navigator, clipboard: { writeText: copied } })
  const shared = { visibility: 'link', share_token: 'first' } as const
  kept.set(MINE, { ...newRecord(MINE, ['h2e2']), ...shared })
  await record.loadCloudRecord(MINE)
  // The client still believes in the token 'first', which no longer leads anywhere. It has to take
  // the token from the server's answer and make the record visible by link again.
  Object.assign(kept.get(MINE) ?? {}, { visibility: 'private', share_token: 'second' })
  await record.copyCloudShareLink()
  expect(copied).toHaveBeenCalledWith(expect.stringContaining('/#/game/second'))
  expect(kept.get(MINE)?.visibility).toBe('link')
  kept.delete(MINE)
  await record.copyCloudShareLink()
  // Still the one call from before: no link to a deleted game reaches the clipboard.
  expect(copied).toHaveBeenCalledOnce()
  vi.unstubAllGlobals()
})

it('gives a link to a game that is open to everybody without one of its own', async () => {
  const copied = vi.fn(async () => {})
  vi.stubGlobal('ClipboardItem', undefined)
  vi.stubGlobal('navigator', { ...navigator, clipboard: { writeText: copied } })
  kept.set(OTHER, { ...newRecord(OTHER, ['h2e2']), is_owner: false, visibility: 'public' })
  await record.loadCloudRecord(OTHER)
  await record.copyCloudShareLink()
  // The record is public and has no share_token, so the link uses its ordinary route with the id.
  // Only an owner could give it a link of its own.
  expect(copied).toHaveBeenCalledWith(expect.stringContaining(`/#${recordRoute(OTHER).path}`))
  vi.unstubAllGlobals()
})

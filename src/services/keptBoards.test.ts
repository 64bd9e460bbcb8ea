// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { Xiangqi } from '@/core/game/xiangqi'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { walkPreOrder } from '@/core/tree/treeWalk'
import { OPEN_RECORD_KEY, TREE_KEY } from './boardTexts'
import {
  concernsBoard,
  dropBoard,
  dropCopies,
  forgetSavedGames,
  isOnDevice,
  keepBoard,
  leaveBoard,
  leaveBoardBehind,
  leaveBoardToOwner,
  readKeptText,
  stayWithBoard,
  takeKeptBoard,
  type Visitor,
} from './keptBoards'

/**
 * The entry in localStorage whose change tells other tabs; the tests build their storage events
 * from it.
 */
const MARK_KEY = 'QIVORA_BOARD_MARK'

/** What each tab keeps by itself, while another one is looked at. */
const tabs = new Map<string, [string, string][]>()
/**
 * The tab whose sessionStorage is in place at the moment.
 */
let shown = 'first'

// The storages have to be empty before takeKeptBoard runs, or the tab would begin with a game of
// the test before.
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
  tabs.clear()
  shown = 'first'
  takeKeptBoard(false)
})

/** The others hear of whatever this one has changed. */
function show(tab: string) {
  // Only sessionStorage is swapped; localStorage stays, as real tabs share it. The entries are
  // copied because the store is cleared next.
  tabs.set(shown, Object.entries({ ...sessionStorage }))
  shown = tab
  sessionStorage.clear()
  for (const [key, text] of tabs.get(tab) ?? []) sessionStorage.setItem(key, text)
  // A tab seen before goes on with its own board, a new one looks for a kept game like a page just
  // opened.
  if (tabs.has(tab)) stayWithBoard()
  else takeKeptBoard(false)
}

/**
 * leaveBoard has to run while the tab's storage is still there; after that the storage goes, as
 * with a real tab.
 */
function close() {
  leaveBoard()
  sessionStorage.clear()
}

/** What new tabs begin with, one after the other. */
function openTabs(count: number): string[] {
  // leaveBoard doesn't run between these tabs, so each one looks while those before it still count
  // as open. A tab that finds nothing adds an empty string.
  const found = Array.from({ length: count }, () => {
    sessionStorage.clear()
    takeKeptBoard(false)
    return movesHere()
  })
  return found.toSorted()
}

function write(moves: string) {
  const game = new Xiangqi()
  for (const move of moves.split(' ')) game.makeMoveByString(move)
  return game.serializeMoveTreeParts()
}

/**
 * `findings` only makes the text longer. Without an `owner`, JSON.stringify leaves the field out,
 * and the game belongs to nobody.
 */
function play(moves: string, isAtStake: boolean, findings = '', owner?: string) {
  const text = JSON.stringify({ ...write(moves), analysis: { rows: findings }, owner })
  keepBoard({ [TREE_KEY]: text }, isAtStake)
}

function movesHere(): string {
  const text = readKeptText(TREE_KEY)
  if (text === null) return ''
  const root = MoveTreeNode.deserialize(JSON.parse(text).moveTree)
  // The root has no move and leaves a blank in front, which `trim` takes away. A game without
  // moves therefore reads like no game at all.
  return [...walkPreOrder(root)]
    .map(({ move }) => move)
    .join(' ')
    .trim()
}

/**
 * The two differ from the first move on. OTHER sorts before OWN, which is why it comes first in
 * the sorted expectations below.
 */
const OWN = 'h2e2 h9g7'
const OTHER = 'b2e2 b9c7 c3c4'

it('drops the game of this tab, and not of another one that shows the same', () => {
  play(OWN, true)
  show('second')
  // Browsers send a storage event only to the other pages, and here all tabs share one. So the
  // mark is read before and after the change, and the event is built by hand.
  const oldValue = localStorage.getItem(MARK_KEY)
  dropBoard({})
  const newValue = localStorage.getItem(MARK_KEY)
  expect(movesHere()).toBe('')
  // Goes back to the first tab without `show`, which would call stayWithBoard in any case; here
  // concernsBoard has to decide.
  sessionStorage.clear()
  for (const [key, text] of tabs.get('first') ?? []) sessionStorage.setItem(key, text)
  const change = new StorageEvent('storage', { key: MARK_KEY, oldValue, newValue })
  if (concernsBoard(change)) stayWithBoard()
  expect(openTabs(1)).toEqual([OWN])
})

it('gives a tab its own game back, whatever another one has begun since', () => {
  play(OWN, true)
  show('second')
  expect(movesHere()).toBe(OWN)
  play(OTHER, true)
  show('first')
  expect(movesHere()).toBe(OWN)
  // Like a reload: the tab's sessionStorage is still there and comes before what the second tab
  // has kept.
  takeKeptBoard(false)
  expect(movesHere()).toBe(OWN)
})

it.each([
  ['after the other', ['first', 'second']],
  ['before the other', ['second', 'first']],
])('brings back two games one after the other when the second tab is closed %s', (_, order) => {
  // Both tabs are open before a move is played, so the second doesn't begin with the game of the
  // first.
  show('second')
  show('first')
  play(OWN, true)
  show('second')
  play(OTHER, true)
  for (const tab of order) {
    show(tab)
    close()
  }
  show('third')
  const last = movesHere()
  show('fourth')
  // Which game comes back first is left open; what counts is that the two new tabs don't get the
  // same one.
  expect([last, movesHere()].toSorted()).toEqual([OTHER, OWN])
})

it('brings back the game that somebody would miss when the browser was killed', () => {
  play(OWN, true)
  show('second')
  play(OTHER, false)
  // Each switch lets that tab answer with the other one's change already in localStorage.
  show('first')
  show('second')
  play(`${OTHER} h9g7`, false)
  // A killed browser runs no leaveBoard, so only localStorage is left. The game at stake has to
  // win over the newer one.
  sessionStorage.clear()
  tabs.clear()
  takeKeptBoard(false)
  expect(movesHere()).toBe(OWN)
})

it('keeps its game when another tab that had taken it over gives it up', () => {
  play(OWN, true)
  show('second')
  // The second tab first plays on in the shared game, then turns to one that nobody would miss.
  // The first tab hears of both changes.
  for (const [moves, isAtStake] of [
    [`${OWN} c3c4`, true],
    [OTHER, false],
  ] as const) {
    const oldValue = localStorage.getItem(MARK_KEY)
    play(moves, isAtStake)
    const newValue = localStorage.getItem(MARK_KEY)
    // Put aside while the first tab answers and put back afterwards, or the next round would play
    // in the wrong tab.
    const second = Object.entries({ ...sessionStorage })
    sessionStorage.clear()
    for (const [key, text] of tabs.get('first') ?? []) sessionStorage.setItem(key, text)
    const change = new StorageEvent('storage', { key: MARK_KEY, oldValue, newValue })
    if (concernsBoard(change)) stayWithBoard()
    sessionStorage.clear()
    for (const [key, text] of second) sessionStorage.setItem(key, text)
  }
  expect(openTabs(1)).toEqual([OWN])
})

it.each([
  ['', 0],
  ['a long analysis of ', 2_100_000],
])('answers for %sits game without a change that other tabs would answer in turn', (_, size) => {
  play(OWN, true, 'x'.repeat(size))
  show('second')
  play(OTHER, true, 'x')
  show('third')
  play('h0g2 b9c7 c3c4', true)
  show('first')
  show('second')
  // By now each tab has had its turn. Another write would be an event for the others, and two tabs
  // could go on answering each other without end.
  const answered = JSON.stringify({ ...localStorage })
  show('first')
  expect(JSON.stringify({ ...localStorage })).toBe(answered)
})

it('asks for the game after a reload also where only the tab had room for it', () => {
  // Only localStorage refuses; the tab's own storage still takes the text.
  const setItem = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  play(OWN, true)
  setItem.mockRestore()
  expect([isOnDevice(), takeKeptBoard(true), movesHere()]).toEqual([false, true, OWN])
})

it('lets a game that nobody would miss make way, but never one that somebody would', () => {
  play(OWN, false)
  show('second')
  play(OTHER, true)
  show('first')
  // Closed later than the game at stake was played, yet being newer must not help it.
  play(OWN, false)
  close()
  show('third')
  expect(movesHere()).toBe(OTHER)
})

it('waits behind somebody else’s game, and an address that names one doesn’t bring it back', () => {
  play(OWN, true)
  leaveBoardBehind()
  // The same call answers false while the game waits, and true once the record opened in its place
  // has been closed.
  expect([takeKeptBoard(true), movesHere()]).toEqual([false, ''])
  keepBoard({ [OPEN_RECORD_KEY]: '{"id":"copy"}' }, false)
  close()
  expect([takeKeptBoard(true), movesHere()]).toEqual([true, OWN])
})

it.each([
  ['forgets', 'a saved game of the user', { owner: 'lin', dirty: false }],
  ['forgets', 'one that lacks only scores', { owner: 'lin', dirty: true, scoresOnly: true }],
  ['keeps', 'one with unsaved work', { owner: 'lin', dirty: true, scoresOnly: false }],
  ['keeps', 'one of this device', { owner: null, dirty: false }],
])('%s %s when the user signs out', (expected, _, record) => {
  play(OWN, record.dirty)
  keepBoard({ [OPEN_RECORD_KEY]: JSON.stringify({ id: 'r', ...record }) }, record.dirty)
  forgetSavedGames('lin')
  // Looks into localStorage as well, so that a forgotten game is really gone and not just hidden
  // from this tab.
  const isKept = expected === 'keeps'
  expect(movesHere() !== '').toBe(isKept)
  expect(localStorage.getItem(TREE_KEY) !== null).toBe(isKept)
})

it('hides an unsaved game from everybody else, and gives it back to its user in the same tab', () => {
  const visit = (id?: string) => {
    takeKeptBoard(false, { id })
    return movesHere()
  }
  play(OWN, true, '', 'lin')
  // A visitor without an id still sees the game; one with another id doesn't.
  expect([visit(), visit('wei')]).toEqual([OWN, ''])
  keepBoard({ [TREE_KEY]: JSON.stringify(new Xiangqi().serializeMoveTreeParts()) }, false)
  close()
  expect([visit(), visit('lin')]).toEqual(['', OWN])

  leaveBoardToOwner()
  expect([visit(), visit('lin')]).toEqual(['', OWN])
})

it('hides a record with unsaved work once its user has signed out, but not when only the session has ended', () => {
  const visit = (visitor: Visitor) => {
    sessionStorage.clear()
    takeKeptBoard(false, visitor)
    return movesHere()
  }
  // Here the record names the owner; the game's own text has none.
  const record = { id: 'r', owner: 'lin', dirty: true }
  play(OWN, true)
  keepBoard({ [OPEN_RECORD_KEY]: JSON.stringify(record) }, true)
  close()
  // Signing out hides the game but doesn't delete it, as the last visit shows.
  expect([visit({}), visit({ signedOut: 'lin' }), visit({ id: 'lin' })]).toEqual([OWN, '', OWN])
})

it('keeps a game for its user though somebody else has played the same moves and more', () => {
  show('second')
  show('first')
  play(OWN, true, '', 'lin')
  close()
  show('second')
  // Holds all of the other game's moves and one more. By the moves alone the shorter game would be
  // outdated, so the owner has to count too.
  play(`${OWN} h0g2`, true)
  const visit = (id: string) => {
    takeKeptBoard(false, { id })
    return movesHere()
  }
  close()
  expect([visit('wei'), visit('lin')]).toEqual([`${OWN} h0g2`, OWN])
})

it('gives all games that nobody owns to whoever signs in, also those that wait', () => {
  play(OWN, true)
  show('second')
  play(OTHER, true)
  close()
  show('first')
  close()
  const visit = (id?: string) => {
    sessionStorage.clear()
    takeKeptBoard(false, { id })
    return movesHere()
  }
  // This one visit claims both games, so "wei" finds none, and the next two visits bring one each.
  expect(visit('lin')).not.toBe('')
  expect(visit('wei')).toBe('')
  expect([visit('lin'), visit('lin')].toSorted()).toEqual([OTHER, OWN])
})

it('brings no game back that was given up in one tab after another one with it was closed', () => {
  play(OWN, true)
  show('second')
  play(OWN, true)
  close()
  show('first')
  // The closed tab has left the same moves behind; without this call they could come back in the
  // third tab.
  dropCopies()
  play('c3c4', false)
  close()
  show('third')
  expect(movesHere()).toBe('c3c4')
})

it('gives up what the engine can find again before it gives up a game', () => {
  const games = [OWN, OTHER, 'c3c4 c6c5']
  for (const [tab, moves] of games.entries()) {
    show(`${tab}`)
    // Together 4.5 million characters of findings, beside a few moves for each game.
    play(moves, true, 'x'.repeat(1_500_000))
  }
  for (const tab of games.keys()) {
    show(`${tab}`)
    close()
  }
  const stored = JSON.stringify({ ...localStorage })
  // Searches for a piece of the moves that has no quotes or line breaks, so it reads the same
  // however often the text around it was wrapped in JSON.
  for (const moves of games)
    expect(stored).toContain(/movelist]\d+/.exec(write(moves).moveTree)?.[0])
})

it('never has a game make way for the games of somebody else who needs more room', () => {
  play(OWN, true, '', 'lin')
  close()
  // Three records of 900,000 characters, each left waiting. The game of "lin" is the oldest and
  // must outlast them all.
  for (const id of ['a', 'b', 'c']) {
    takeKeptBoard(true, { id: 'wei' })
    play(OTHER, true)
    const record = { id, owner: 'wei', dirty: true, content: 'x'.repeat(900_000) }
    keepBoard({ [OPEN_RECORD_KEY]: JSON.stringify(record) }, true)
    leaveBoardBehind()
  }
  takeKeptBoard(false, { id: 'lin' })
  expect(movesHere()).toBe(OWN)
})

it('has no game make way for one that has no room beside it anyway', () => {
  const record = { id: 'r', owner: 'lin', dirty: true, content: 'x'.repeat(2_000_000) }
  play(OWN, true)
  keepBoard({ [OPEN_RECORD_KEY]: JSON.stringify(record) }, true)
  leaveBoardBehind()
  // Giving this game up wouldn't make enough room for the long record, so it would be lost for
  // nothing.
  play(OTHER, true)
  close()
  takeKeptBoard(false, { id: 'wei' })
  expect(movesHere()).toBe(OTHER)
  close()
  expect(openTabs(2)).toContain(OWN)
})

it('writes over no game of another tab where this one has no room for its own copy', async () => {
  play(OWN, false)
  const first = Object.entries({ ...sessionStorage })
  sessionStorage.clear()
  // The fresh import has module state of its own, like a tab that runs beside the first one.
  vi.resetModules()
  const second = await import('./keptBoards')
  // While the second instance starts, nothing that it wants to note in its tab gets there.
  const setItem = vi.spyOn(sessionStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  second.takeKeptBoard(false)
  setItem.mockRestore()
  for (const [key, text] of first) sessionStorage.setItem(key, text)

  play(`${OWN} h0g2`, true)
  close()
  // Written after the first tab has closed with a longer game; both have to be found afterwards.
  second.keepBoard({ [TREE_KEY]: JSON.stringify(write(OTHER)) }, true)
  expect(openTabs(2)).toEqual([OTHER, `${OWN} h0g2`])
})

it('keeps the changes to a record that another tab opens after it had the same moves on its board', () => {
  const openRecord = (moves: string, isAtStake: boolean) =>
    keepBoard(
      { [OPEN_RECORD_KEY]: JSON.stringify({ id: 'r', content: write(moves), dirty: isAtStake }) },
      isAtStake,
    )
  show('second')
  show('first')
  openRecord(OWN, true)
  play(OWN, true)
  show('second')
  play(`${OWN} h0g2`, true)
  show('first')
  close()
  show('second')
  // The same record, now with one move and no changes. It must not replace the unsaved version
  // that the first tab left behind.
  openRecord('h2e2', false)
  show('third')
  expect(movesHere()).toBe(OWN)
})

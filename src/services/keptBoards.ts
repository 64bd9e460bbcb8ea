import { readJson } from '@/core/records/jsonValue'
import {
  attempt,
  BESIDE_KEY,
  type BoardBeside,
  type Mark,
  MARK_KEY,
  newMark,
  newStamp,
  type Place,
  readBeside,
  readMark,
  readText,
  readTexts,
  replaceBeside,
  stayBeside,
  writeBeside,
  writeMark,
  writeTab,
  writeTexts,
} from './boardStorage'
import {
  type BoardTexts,
  hasAllOf,
  hasGame,
  isEmpty,
  isRecord,
  isSaved,
  NO_TEXTS,
  OPEN_RECORD_KEY,
  ownerOf,
  recordIdOf,
  withOwner,
} from './boardTexts'

/*
 * The games on the boards of this browser's tabs. Each tab has its own copy, from which a reload takes
 * it. The next visit, which may be a new tab, takes the device's copy: that of the tab that worked last.
 * A tab replaces it only where nobody would miss it; else its own game is put beside it, and the tabs
 * that are opened next bring back one after the other. How they lie there is the matter of `boardStorage.ts`.
 */

const PLACES: readonly Place[] = ['tab', 'device']

/** Who sits in front of the browser. */
export interface Visitor {
  /** Missing while nobody is signed in. */
  id?: string
  /** Users whose accounts are no more. Their games belong to whoever is there. */
  deleted?: readonly string[]
  /** The user who signed out last. */
  signedOut?: string | null
}

/** Whether the game is somebody else's. One without an owner is everybody's. */
function isForeign(texts: BoardTexts, { id, deleted = [] }: Visitor): boolean {
  const owner = ownerOf(texts)
  return owner !== undefined && owner !== id && !deleted.includes(owner)
}

/**
 * Who isn't signed in may be the last user, and still finds their game, but none that was hidden before, and no record
 * after they have signed out.
 */
function isHidden(
  { texts, isPrivate }: Pick<BoardBeside, 'texts' | 'isPrivate'>,
  visitor: Visitor,
): boolean {
  if (!isForeign(texts, visitor)) return false
  const isLeft = ownerOf(texts) === visitor.signedOut && isRecord(texts)
  return visitor.id !== undefined || isPrivate === true || isLeft
}

/** Whether the tab's game is about to make way, since somebody else has signed in. */
export const hasBoardOfOthers = (visitor: Visitor) =>
  visitor.id !== undefined && isForeign(readTexts('tab'), visitor)

/**
 * Gives this tab the game that it begins with. Answers whether somebody would miss that. A tab that
 * showed somebody else's game has none of its own, and needs none for an address that names another:
 * only users who are back get the record that it names as they have left it.
 */
export function takeKeptBoard(
  isAddressed: boolean,
  visitor: Visitor = {},
  recordId: string | null = null,
): boolean {
  const isBack = handBoardsTo(visitor)
  const own = readMark('tab')
  const texts = readTexts('tab')
  const named = isBack && recordId ? findRecord(recordId, visitor) : undefined
  const isEnough = (isAddressed && !named) || (hasGame(texts) && !(isBack && isEmpty(texts)))
  if (own && isEnough) {
    stayWithBoard()
    return own.atStake
  }
  const board = chooseBoard(isAddressed, visitor, named?.stamp)
  writeTab(board.texts, { ...board, left: false })
  return board.atStake
}

const findRecord = (id: string, visitor: Visitor) =>
  readBeside().find(
    (board) => recordIdOf(board.texts[OPEN_RECORD_KEY]) === id && !isHidden(board, visitor),
  )

/**
 * A game whose tab is gone comes before one that may still be seen in another tab. A browser that was killed
 * hasn't told whose tabs are gone: then a game that somebody would miss comes before one that nobody would.
 */
function chooseBoard(isAddressed: boolean, visitor: Visitor, named?: string): BoardBeside {
  const texts = readTexts('device')
  const last = readMark('device') ?? { stamp: '', atStake: hasGame(texts), left: true }
  const all = readBeside()
  const beside = all.filter((board) => !isHidden(board, visitor))
  // It had no room beside the others.
  const isClosed = isHidden({ texts }, visitor)
  const isWanted = last.atStake && !isClosed
  const gone = isWanted && last.left ? undefined : beside.findLast(({ left }) => left)
  const chosen =
    beside.find(({ stamp }) => stamp === named) ??
    gone ??
    (isWanted || isAddressed ? undefined : beside.at(-1))
  // All others count as gone until their tabs object.
  attempt(() => {
    writeMark('device', { ...last, left: isClosed || chosen !== undefined })
    writeBeside(all.map((board) => ({ ...board, left: board !== chosen })))
  })
  if (chosen) return chosen
  return isClosed ? { ...newMark(), texts: NO_TEXTS } : { ...last, texts }
}

/** What this tab has of its game; before it has taken one, what the next visit would begin with. */
export function readKeptText(key: keyof BoardTexts): string | null {
  return readText(readMark('tab') ? 'tab' : 'device', key)
}

/** Undefined for a text that is none or can't be read. */
export const readKeptJson = (key: keyof BoardTexts) => readJson(readKeptText(key))

/** Answers whether the device has it. Texts that aren't named stay as they are. */
export function keepBoard(changes: Partial<BoardTexts>, atStake: boolean): boolean {
  const own = readMark('tab')
  if (own) writeTab(changes, own)
  const before = own ?? readMark('device')
  const mark = { stamp: newStamp(), atStake, left: before?.left ?? false }
  const known = before?.stamp ?? ''
  const isKept = attempt(() => keepOnDevice(known, mark, changes))
  // Where the device has no room, the tab's own copy is all that a reload finds.
  if (own) writeTab({}, isKept ? mark : { ...mark, stamp: known })
  return isKept
}

function keepOnDevice(known: string, mark: Mark, changes: Partial<BoardTexts>): void {
  const last = readMark('device')
  if (!last || last.stamp === known) {
    writeTexts('device', changes)
    writeMark('device', mark)
    return
  }
  const texts = readTexts('tab')
  const mayReplace = !last.atStake || hasAllOf(texts, readTexts('device'))
  if (mayReplace) {
    writeTexts('device', texts)
    writeMark('device', mark)
  }
  replaceBeside(known, mayReplace || !mark.atStake ? null : { ...mark, texts })
}

/** Whether the tab's game can leave the board: the device may have no room for it. */
export function isOnDevice(): boolean {
  const texts = readTexts('tab')
  const copies = [readTexts('device'), ...readBeside().map((board) => board.texts)]
  return copies.some((copy) => hasAllOf(copy, texts))
}

/** Whether somebody would miss the tab's game as it was kept last. */
export const isKeptAtStake = () => readMark('tab')?.atStake === true

/** The tab is about to go. Its game waits on the device for another one. */
export function leaveBoard(): void {
  markPresence(true)
}

/** The tab is there, whatever others took it for. */
export function stayWithBoard(): void {
  markPresence(false)
}

/** Somebody else's game takes the board. The own one stays on the device as it is. */
export function leaveBoardBehind(): void {
  leaveBoard()
  beginAnew()
}

/** The visitor doesn't want the tab's game any more. Those of other tabs stay, and that of another user waits for them. */
export function dropBoard(visitor: Visitor): void {
  const own = readMark('tab')
  if (!own) return
  if (isForeign(readTexts('tab'), visitor)) {
    leaveBoardToOwner()
    return
  }
  attempt(() => {
    if (readMark('device')?.stamp === own.stamp) clearDevice()
    else replaceBeside(own.stamp, null)
  })
  beginAnew()
}

/**
 * The user has begun another game in the place of the tab's. Tabs that are gone may have left the same one, which
 * would come back. Those that are there answer for theirs.
 */
export function dropCopies(): void {
  const own = readMark('tab')
  if (!own?.atStake) return
  const texts = readTexts('tab')
  const isCopy = (board: Mark, copy: BoardTexts) =>
    board.left && board.stamp !== own.stamp && hasAllOf(texts, copy)
  attempt(() => {
    const last = readMark('device')
    if (last && isCopy(last, readTexts('device'))) clearDevice()
    const boards = readBeside()
    const others = boards.filter((board) => !isCopy(board, board.texts))
    if (others.length < boards.length) writeBeside(others)
  })
}

/** By a new stamp, so that another tab with the same game notices. */
function clearDevice(): void {
  writeTexts('device', NO_TEXTS)
  writeMark('device', { ...newMark(), left: true })
}

function beginAnew(): void {
  if (!readMark('tab')) return
  writeTexts('tab', NO_TEXTS)
  writeMark('tab', newMark())
}

function markPresence(left: boolean): void {
  const own = readMark('tab')
  if (!own) return
  attempt(() => {
    writeMark('tab', { ...own, left })
    const last = readMark('device')
    if (last?.stamp === own.stamp) {
      writeMark('device', { ...last, left })
    } else if (own.atStake) {
      const texts = readTexts('tab')
      const isThere = hasAllOf(readTexts('device'), texts)
      const board = isThere ? null : { ...own, left, texts }
      if (board && !left) stayBeside(board)
      else replaceBeside(own.stamp, board)
    }
  })
}

/**
 * Whether a change that another tab made is about the game of this one. The device may have it only as a part of
 * another tab's game, which takes it along when it goes. So one that somebody would miss asks after every change.
 */
export function concernsBoard({ key, oldValue, newValue }: StorageEvent): boolean {
  const own = readMark('tab')
  if (!own || (key !== MARK_KEY && key !== BESIDE_KEY)) return false
  if (key === MARK_KEY && own.atStake) return true
  return [oldValue, newValue].some((text) => text?.includes(own.stamp))
}

/** The record was deleted. Its game stays on the board, and belongs to none. */
export function forgetKeptRecord(id: string): void {
  for (const place of PLACES) {
    if (recordIdOf(readText(place, OPEN_RECORD_KEY)) === id)
      writeTexts(place, { [OPEN_RECORD_KEY]: null })
  }
}

/** The accounts of these users are no more, and the device alone has the games that were saved there. */
export function holdGamesOf(owners: readonly string[]): void {
  if (owners.length === 0) return
  const hold = <Board extends Mark>(board: Board, texts: BoardTexts): Board =>
    owners.includes(ownerOf(texts) ?? '') ? { ...board, atStake: true } : board
  attempt(() => {
    for (const place of PLACES) {
      const mark = readMark(place)
      if (mark) writeMark(place, hold(mark, readTexts(place)))
    }
    writeBeside(readBeside().map((board) => hold(board, board.texts)))
  })
}

/** Forgets the games of a user that are wholly in their account, for whoever comes next. */
export function forgetSavedGames(owner: string): void {
  forget((texts) => ownerOf(texts) === owner && isSaved(texts))
}

function forget(isUnwanted: (texts: BoardTexts) => boolean): void {
  attempt(() => {
    for (const place of PLACES) {
      const mark = readMark(place)
      if (!isUnwanted(readTexts(place))) continue
      writeTexts(place, NO_TEXTS)
      if (mark) writeMark(place, { ...mark, atStake: false })
    }
    const boards = readBeside()
    const wanted = boards.filter(({ texts }) => !isUnwanted(texts))
    if (wanted.length < boards.length) writeBeside(wanted)
  })
}

/**
 * What is hidden from the visitor waits until its user is back, unless it is saved, and what nobody owns is the
 * visitor's from now on. Answers whether games of their own were hidden.
 */
export function handBoardsTo(visitor: Visitor): boolean {
  if (visitor.id === undefined && !visitor.signedOut) return false
  const isClosed = (texts: BoardTexts) => isHidden({ texts }, visitor)
  const wasHidden = readBeside().some((board) => board.isPrivate && !isHidden(board, visitor))
  forget((texts) => isClosed(texts) && isSaved(texts))
  if (isClosed(readTexts('tab'))) leaveBoardBehind()
  attempt(() => {
    if (isClosed(readTexts('device'))) setAside()
    else claimDevice(visitor)
    changeBeside((board) => ({ ...claim(board, visitor), isPrivate: isHidden(board, visitor) }))
  })
  return wasHidden
}

/** Tabs that are there do this for theirs. One that was only taken for gone mustn't know the stamp of other texts. */
function claim(board: BoardBeside, visitor: Visitor): BoardBeside {
  const { id } = visitor
  const isFree = ownerOf(board.texts) !== id && !isForeign(board.texts, visitor)
  if (!id || !isFree || !board.atStake || !board.left) return board
  const texts = withOwner(board.texts, id)
  return texts === board.texts ? board : { ...board, texts, stamp: newStamp() }
}

function claimDevice(visitor: Visitor): void {
  const mark = readMark('device')
  const board = mark && { ...mark, texts: readTexts('device') }
  const owned = board && claim(board, visitor)
  if (!owned || owned === board) return
  writeTexts('device', owned.texts)
  writeMark('device', owned)
}

/** Nobody but its user can give the tab's game up. It waits for them. */
export function leaveBoardToOwner(): void {
  const own = readMark('tab')
  if (!own?.atStake) return
  dropCopies()
  leaveBoardBehind()
  attempt(() => {
    if (readMark('device')?.stamp === own.stamp) setAside()
    changeBeside(({ stamp }) => (stamp === own.stamp ? { isPrivate: true } : {}))
  })
}

/** Puts the device's game beside the others. One that is too large for that stays where it is. */
function setAside(): void {
  const mark = readMark('device') ?? { ...newMark(), atStake: true }
  replaceBeside(mark.stamp, { ...mark, left: true, texts: readTexts('device') })
  if (!readBeside().some(({ stamp }) => stamp === mark.stamp)) return
  clearDevice()
}

/** Writes nothing where all stay as they are: every tab would hear of it. */
function changeBeside(change: (board: BoardBeside) => Partial<BoardBeside>): void {
  const boards = readBeside()
  const changed = boards.map((board) => ({ ...board, ...change(board) }))
  const isSame = (board: BoardBeside, at: number) =>
    board.texts === boards[at].texts && Boolean(board.isPrivate) === Boolean(boards[at].isPrivate)
  if (!changed.every(isSame)) writeBeside(changed)
}

import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { holdsTree } from '@/core/tree/treeSnapshot'
import { randomRef } from './randomRef'

/*
 * The games on the boards of this browser's tabs. Each tab has its own copy, from which a reload takes
 * it. The next visit, which may be a new tab, takes the device's copy: that of the tab that worked last.
 * A tab replaces it only where nobody would miss it; else its own game is put beside it, and the tabs
 * that are opened next bring back one after the other.
 */

export const TREE_KEY = 'QIVORA_MOVE_TREE'
export const POINTER_KEY = 'QIVORA_MOVE_TREE_PTR'
export const OPEN_RECORD_KEY = 'QIVORA_CLOUD_RECORD'
const TEXT_KEYS = [TREE_KEY, POINTER_KEY, OPEN_RECORD_KEY] as const
const MARK_KEY = 'QIVORA_BOARD_MARK'
const BESIDE_KEY = 'QIVORA_BOARDS_BESIDE'

/** Of some 5 million characters that a browser has room for. The game on the board needs the most. */
const LARGEST_BESIDE = 2_000_000
const STAMP_LENGTH = 12

/** The texts of one game; null for one that it doesn't have. */
type BoardTexts = Record<(typeof TEXT_KEYS)[number], string | null>

interface Mark {
  /** Changes with every write. Who knows it has read what it stands for. */
  stamp: string
  /** Somebody would miss the game. */
  atStake: boolean
  /** Its tab is gone, as far as anybody knows. */
  left: boolean
}

interface BoardBeside extends Mark {
  texts: BoardTexts
}

/** Whether a game of this owner is hidden from who uses the page; one without an owner never is. */
type IsForeign = (owner: string | undefined) => boolean

type TextStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** In the place of the tab's own storage, where that has no room or the browser forbids it. */
let memory: TextStorage | null = null

/**
 * Gives this tab the game that it begins with. Answers whether somebody would miss that. A tab that
 * showed somebody else's game has none of its own, and needs none for an address that names another.
 */
export function takeKeptBoard(isAddressed: boolean, isForeign: IsForeign = () => false): boolean {
  setForeignAside(isForeign)
  const own = readMark(tabStorage())
  if (own && (isAddressed || hasGame(readTexts(tabStorage())))) {
    stayWithBoard()
    return own.atStake
  }
  const { texts, ...mark } = chooseBoard(isAddressed, isForeign)
  writeTab(texts, { ...mark, left: false })
  return mark.atStake
}

/**
 * A game whose tab is gone comes before one that may still be seen in another tab. A browser that was killed
 * hasn't told whose tabs are gone: then a game that somebody would miss comes before one that nobody would.
 */
function chooseBoard(isAddressed: boolean, isForeign: IsForeign): BoardBeside {
  const texts = readTexts(deviceStorage())
  const last = readMark(deviceStorage()) ?? { stamp: '', atStake: hasGame(texts), left: true }
  const all = readBeside()
  const beside = all.filter((board) => !isForeign(ownerOf(board.texts)))
  const isHidden = isForeign(ownerOf(texts))
  const isWanted = last.atStake && !isHidden
  const gone = isWanted && last.left ? undefined : beside.findLast(({ left }) => left)
  const chosen = gone ?? (isWanted || isAddressed ? undefined : beside.at(-1))
  // All others count as gone until their tabs object.
  attempt(() => {
    writeMark(deviceStorage(), { ...last, left: isHidden || chosen !== undefined })
    writeBeside(all.map((board) => ({ ...board, left: board !== chosen })))
  })
  if (chosen) return chosen
  return isHidden ? { ...newMark(), texts: NO_TEXTS } : { ...last, texts }
}

/** What this tab has of its game; before it has taken one, what the next visit would begin with. */
export function readKeptText(key: keyof BoardTexts): string | null {
  const tab = tabStorage()
  return readText(readMark(tab) ? tab : deviceStorage(), key)
}

/** Undefined for a text that is none or can't be read. */
export const readKeptJson = (key: keyof BoardTexts) => parse(readKeptText(key))

/** Answers whether the device has it. Texts that aren't named stay as they are. */
export function keepBoard(changes: Partial<BoardTexts>, atStake: boolean): boolean {
  const own = readMark(tabStorage())
  if (own) writeTab(changes, own)
  const before = own ?? readMark(deviceStorage())
  const mark = { stamp: randomRef(STAMP_LENGTH), atStake, left: before?.left ?? false }
  const known = before?.stamp ?? ''
  const isKept = attempt(() => keepOnDevice(known, mark, changes))
  // Where the device has no room, the tab's own copy is all that a reload finds.
  if (own) writeTab({}, isKept ? mark : { ...mark, stamp: known })
  return isKept
}

function keepOnDevice(known: string, mark: Mark, changes: Partial<BoardTexts>): void {
  const device = deviceStorage()
  const last = readMark(device)
  if (!last || last.stamp === known) {
    writeTexts(device, changes)
    writeMark(device, mark)
    return
  }
  const texts = readTexts(tabStorage())
  const mayReplace = !last.atStake || hasAllOf(texts, readTexts(device))
  if (mayReplace) {
    writeTexts(device, texts)
    writeMark(device, mark)
  }
  replaceBeside(known, mayReplace || !mark.atStake ? null : { ...mark, texts })
}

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

/** Nobody wants the tab's game any more. Those of others stay. */
export function dropBoard(): void {
  const own = readMark(tabStorage())
  if (!own) return
  attempt(() => {
    const device = deviceStorage()
    if (readMark(device)?.stamp === own.stamp) {
      writeTexts(device, NO_TEXTS)
      writeMark(device, { ...own, atStake: false, left: true })
    } else {
      replaceBeside(own.stamp, null)
    }
  })
  beginAnew()
}

function beginAnew(): void {
  const tab = tabStorage()
  if (!readMark(tab)) return
  writeTexts(tab, NO_TEXTS)
  writeMark(tab, newMark())
}

function markPresence(left: boolean): void {
  const tab = tabStorage()
  const own = readMark(tab)
  if (!own) return
  attempt(() => {
    writeMark(tab, { ...own, left })
    const device = deviceStorage()
    const last = readMark(device)
    if (last?.stamp === own.stamp) {
      writeMark(device, { ...last, left })
    } else if (own.atStake) {
      const texts = readTexts(tab)
      const isThere = hasAllOf(readTexts(device), texts)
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
  const own = readMark(tabStorage())
  if (!own || (key !== MARK_KEY && key !== BESIDE_KEY)) return false
  if (key === MARK_KEY && own.atStake) return true
  return [oldValue, newValue].some((text) => text?.includes(own.stamp))
}

/** The record was deleted. Its game stays on the board, and belongs to none. */
export function forgetKeptRecord(id: string): void {
  for (const storage of [tabStorage(), deviceStorage()]) {
    if (recordIdOf(readText(storage, OPEN_RECORD_KEY)) === id) storage?.removeItem(OPEN_RECORD_KEY)
  }
}

/** The account of a user is no more, and the device alone has the games that were saved there. */
export function holdGamesOf(owner: string): void {
  const hold = <Board extends Mark>(board: Board, texts: BoardTexts): Board =>
    ownerOf(texts) === owner ? { ...board, atStake: true } : board
  attempt(() => {
    for (const storage of [tabStorage(), deviceStorage()]) {
      const mark = readMark(storage)
      if (mark) writeMark(storage, hold(mark, readTexts(storage)))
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
    for (const storage of [tabStorage(), deviceStorage()]) {
      const mark = readMark(storage)
      if (!isUnwanted(readTexts(storage))) continue
      writeTexts(storage, NO_TEXTS)
      if (mark) writeMark(storage, { ...mark, atStake: false })
    }
    const boards = readBeside()
    const wanted = boards.filter(({ texts }) => !isUnwanted(texts))
    if (wanted.length < boards.length) writeBeside(wanted)
  })
}

/** A session can end without a word of its user. What that one has on the board waits beside, unless it is saved. */
function setForeignAside(isForeign: IsForeign): void {
  forget((texts) => isForeign(ownerOf(texts)) && isSaved(texts))
  if (isForeign(ownerOf(readTexts(tabStorage())))) leaveBoardBehind()
  attempt(() => {
    const device = deviceStorage()
    const texts = readTexts(device)
    if (!isForeign(ownerOf(texts))) return
    const { stamp } = readMark(device) ?? newMark()
    replaceBeside(stamp, { stamp, atStake: true, left: true, texts })
    // One that is too large for that stays where it is.
    if (!readBeside().some((board) => board.stamp === stamp)) return
    writeTexts(device, NO_TEXTS)
    writeMark(device, { ...newMark(), left: true })
  })
}

function isSaved(texts: BoardTexts): boolean {
  const { dirty, scoresOnly } = recordOf(texts) ?? {}
  return dirty !== true || scoresOnly === true
}

export function recordIdOf(text: string | null): string | null {
  const record = parse(text)
  return isJsonObject(record) && typeof record.id === 'string' ? record.id : null
}

/** The user whose record the game is; undefined where it belongs to none. */
function ownerOf(texts: BoardTexts): string | undefined {
  const owner = recordOf(texts)?.owner
  return typeof owner === 'string' ? owner : undefined
}

function recordOf(texts: BoardTexts): JsonObject | null {
  const record = parse(texts[OPEN_RECORD_KEY])
  if (isJsonObject(record)) return record
  // Where there was no room for a copy of the record, the game's own text tells of it.
  const text = texts[TREE_KEY]
  const game = text?.includes('"record":{') && parse(text)
  return isJsonObject(game) && isJsonObject(game.record) ? game.record : null
}

/** Whether nothing of another game would be lost where this one is: moves, notes, and what they belong to. */
function hasAllOf(whole: BoardTexts, part: BoardTexts): boolean {
  const recordId = recordIdOf(part[OPEN_RECORD_KEY])
  if (recordId && recordId !== recordIdOf(whole[OPEN_RECORD_KEY])) return false
  const trees = [whole, part].map((texts) => readTree(texts[TREE_KEY]))
  return trees[0] !== null && trees[1] !== null && holdsTree(trees[0], trees[1])
}

function readTree(text: string | null): MoveTreeNode | null {
  const game = parse(text)
  if (!isJsonObject(game) || typeof game.moveTree !== 'string') return null
  try {
    return MoveTreeNode.deserialize(game.moveTree)
  } catch {
    return null
  }
}

/** Of a board on which nothing has happened yet. */
const newMark = (): Mark => ({ stamp: randomRef(STAMP_LENGTH), atStake: false, left: false })

const NO_TEXTS: BoardTexts = { [TREE_KEY]: null, [POINTER_KEY]: null, [OPEN_RECORD_KEY]: null }

const hasGame = (texts: BoardTexts) => texts[TREE_KEY] !== null || texts[OPEN_RECORD_KEY] !== null

function readTexts(storage: TextStorage | null): BoardTexts {
  const texts = { ...NO_TEXTS }
  for (const key of TEXT_KEYS) texts[key] = readText(storage, key)
  return texts
}

/** Throws where there is no room. */
function writeTexts(storage: TextStorage | null, texts: Partial<BoardTexts>): void {
  for (const key of TEXT_KEYS) {
    const text = texts[key]
    if (text === null) storage?.removeItem(key)
    else if (text !== undefined) storage?.setItem(key, text)
  }
}

function readMark(storage: TextStorage | null): Mark | null {
  const mark = parse(readText(storage, MARK_KEY))
  return isMark(mark) ? mark : null
}

function writeMark(storage: TextStorage | null, { stamp, atStake, left }: Mark): void {
  storage?.setItem(MARK_KEY, JSON.stringify({ stamp, atStake, left }))
}

function readBeside(): BoardBeside[] {
  const boards = parse(readText(deviceStorage(), BESIDE_KEY))
  return Array.isArray(boards) ? boards.filter(isBoardBeside) : []
}

/** The known one makes way; the last one comes back first. */
function replaceBeside(known: string, board: BoardBeside | null): void {
  const boards = readBeside()
  const others = boards.filter(({ stamp }) => stamp !== known)
  if (board) writeBeside([...others, board])
  else if (others.length < boards.length) writeBeside(others)
}

/**
 * Changes nothing where the board is there already, and pushes no other one out: the tabs of all others
 * hear of a change and answer it in the same way, which would never end.
 */
function stayBeside(board: BoardBeside): void {
  const boards = readBeside()
  const place = boards.findIndex(({ stamp }) => stamp === board.stamp)
  writeBeside(place < 0 ? [board, ...boards] : boards.with(place, board))
}

/**
 * Where there are too many, the oldest first lose what the engine can find again, and only then all. One that has no
 * room even alone takes none from the others.
 */
function writeBeside(boards: readonly BoardBeside[]): void {
  const text = JSON.stringify(boards)
  if (boards.length === 0) {
    deviceStorage()?.removeItem(BESIDE_KEY)
  } else if (text.length <= LARGEST_BESIDE) {
    deviceStorage()?.setItem(BESIDE_KEY, text)
  } else {
    const place = boards.findIndex((board) => withoutAnalysis(board) !== board)
    const board = boards[place]
    if (board) return writeBeside(boards.with(place, withoutAnalysis(board)))
    const tooLarge = boards.findIndex((one) => JSON.stringify([one]).length > LARGEST_BESIDE)
    writeBeside(boards.toSpliced(Math.max(tooLarge, 0), 1))
  }
}

function withoutAnalysis(board: BoardBeside): BoardBeside {
  const dropIt = (key: string, value: unknown) => (key === 'analysis' ? undefined : value)
  const texts = { ...board.texts }
  let isShorter = false
  for (const key of [TREE_KEY, OPEN_RECORD_KEY] as const) {
    const text = texts[key] && JSON.stringify(parse(texts[key]), dropIt)
    if (!text || text.length >= (texts[key]?.length ?? 0)) continue
    texts[key] = text
    isShorter = true
  }
  return isShorter ? { ...board, texts } : board
}

const isMark = (value: unknown): value is Mark =>
  isJsonObject(value) &&
  typeof value.stamp === 'string' &&
  typeof value.atStake === 'boolean' &&
  typeof value.left === 'boolean'

const isBoardBeside = (value: unknown): value is BoardBeside =>
  isMark(value) && 'texts' in value && isJsonObject(value.texts)

function writeTab(texts: Partial<BoardTexts>, mark: Mark): void {
  const write = () => {
    writeTexts(tabStorage(), texts)
    writeMark(tabStorage(), mark)
  }
  if (attempt(write)) return
  moveToMemory()
  write()
}

/** The tab's own copy ends with the page then, and a reload finds what the device has. */
function moveToMemory(): void {
  const tab = tabStorage()
  memory = createMemory()
  for (const key of [MARK_KEY, ...TEXT_KEYS]) {
    const text = readText(tab, key)
    if (text !== null) memory.setItem(key, text)
    tab.removeItem(key)
  }
}

function readText(storage: TextStorage | null, key: string): string | null {
  return storage?.getItem(key) ?? null
}

function parse(text: string | null): unknown {
  if (text === null) return undefined
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function attempt(write: () => void): boolean {
  try {
    write()
    return true
  } catch {
    return false
  }
}

function tabStorage(): TextStorage {
  return memory ?? reach(() => sessionStorage) ?? (memory = createMemory())
}

function createMemory(): TextStorage {
  const texts = new Map<string, string>()
  return {
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => void texts.set(key, text),
    removeItem: (key) => void texts.delete(key),
  }
}

/** Null where the browser forbids it. */
function deviceStorage(): Storage | null {
  return reach(() => localStorage)
}

function reach(find: () => Storage): Storage | null {
  try {
    return find()
  } catch {
    return null
  }
}

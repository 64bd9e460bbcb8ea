import { isJsonObject, readJson } from '@/core/records/jsonValue'
import {
  type BoardTexts,
  NO_TEXTS,
  OPEN_RECORD_KEY,
  ownerOf,
  TEXT_KEYS,
  TREE_KEY,
} from './boardTexts'
import { randomRef } from './randomRef'

/*
 * How boards lie in the browser's storage: one for this tab alone, one for the whole device, and more of them beside
 * that. Which of them comes onto the board is decided in `keptBoards.ts`.
 */

export const MARK_KEY = 'QIVORA_BOARD_MARK'
export const BESIDE_KEY = 'QIVORA_BOARDS_BESIDE'

/** Of some 5 million characters that a browser has room for. The game on the board needs the most. */
const LARGEST_BESIDE = 2_000_000
const STAMP_LENGTH = 12

export interface Mark {
  /** Changes with every write. Who knows it has read what it stands for. */
  stamp: string
  /** Somebody would miss the game. */
  atStake: boolean
  /** Its tab is gone, as far as anybody knows. */
  left: boolean
}

export interface BoardBeside extends Mark {
  texts: BoardTexts
  /** Somebody else has used the browser since: only the game's user gets it back. */
  isPrivate?: boolean
}

/** `tab`: only this one sees it, and its reloads. `device`: all tabs of the browser share it. */
export type Place = 'tab' | 'device'

type TextStorage = Pick<Storage, 'getItem' | 'setItem' | 'removeItem'>

/** In the place of the tab's own storage, where that has no room or the browser forbids it. */
let memory: TextStorage | null = null

export const newStamp = () => randomRef(STAMP_LENGTH)

/** Of a board on which nothing has happened yet. */
export const newMark = (): Mark => ({ stamp: newStamp(), atStake: false, left: false })

export function readText(place: Place, key: string): string | null {
  return storageOf(place)?.getItem(key) ?? null
}

export function readTexts(place: Place): BoardTexts {
  const texts = { ...NO_TEXTS }
  for (const key of TEXT_KEYS) texts[key] = readText(place, key)
  return texts
}

/** Texts that aren't named stay as they are. Throws where there is no room. */
export function writeTexts(place: Place, texts: Partial<BoardTexts>): void {
  const storage = storageOf(place)
  for (const key of TEXT_KEYS) {
    const text = texts[key]
    if (text === null) storage?.removeItem(key)
    else if (text !== undefined) storage?.setItem(key, text)
  }
}

/** Null where no board was put yet. */
export function readMark(place: Place): Mark | null {
  const mark = readJson(readText(place, MARK_KEY))
  return isMark(mark) ? mark : null
}

/** Throws where there is no room. */
export function writeMark(place: Place, { stamp, atStake, left }: Mark): void {
  storageOf(place)?.setItem(MARK_KEY, JSON.stringify({ stamp, atStake, left }))
}

/** Finds room in any case, if only for as long as the page lives. */
export function writeTab(texts: Partial<BoardTexts>, mark: Mark): void {
  const write = () => {
    writeTexts('tab', texts)
    writeMark('tab', mark)
  }
  if (attempt(write)) return
  moveToMemory()
  write()
}

export function readBeside(): BoardBeside[] {
  const boards = readJson(readText('device', BESIDE_KEY))
  return Array.isArray(boards) ? boards.filter(isBoardBeside) : []
}

/** The known one makes way; the last one comes back first. */
export function replaceBeside(known: string, board: BoardBeside | null): void {
  const boards = readBeside()
  const others = boards.filter(({ stamp }) => stamp !== known)
  if (board) writeBeside([...others, board])
  else if (others.length < boards.length) writeBeside(others)
}

/**
 * Changes nothing where the board is there already, and pushes no other one out: the tabs of all others
 * hear of a change and answer it in the same way, which would never end.
 */
export function stayBeside(board: BoardBeside): void {
  const boards = readBeside()
  const place = boards.findIndex(({ stamp }) => stamp === board.stamp)
  if (place < 0) return writeBeside([board, ...boards])
  // Its texts there may lack the analysis, which had no room. Brought back, it would push out that of others.
  const { texts } = boards[place]
  writeBeside(boards.with(place, { ...board, texts }))
}

/**
 * Where there are too many, the oldest first lose what the engine can find again, and only then some go. One that has
 * no room even alone takes none from the others.
 */
export function writeBeside(boards: readonly BoardBeside[]): void {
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
    writeBeside(boards.toSpliced(tooLarge < 0 ? findSpare(boards) : tooLarge, 1))
  }
}

/** The oldest of the user whose games take the most room: nobody's push out those of others. */
function findSpare(boards: readonly BoardBeside[]): number {
  const owners = boards.map(({ texts }) => ownerOf(texts))
  const rooms = new Map<string | undefined, number>()
  for (const [place, board] of boards.entries()) {
    const owner = owners[place]
    rooms.set(owner, (rooms.get(owner) ?? 0) + JSON.stringify(board).length)
  }
  const most = Math.max(...rooms.values())
  return owners.findIndex((owner) => rooms.get(owner) === most)
}

function withoutAnalysis(board: BoardBeside): BoardBeside {
  const dropIt = (key: string, value: unknown) => (key === 'analysis' ? undefined : value)
  const texts = { ...board.texts }
  let isShorter = false
  for (const key of [TREE_KEY, OPEN_RECORD_KEY] as const) {
    const text = texts[key] && JSON.stringify(readJson(texts[key]), dropIt)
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

/** The tab's own copy ends with the page then, and a reload finds what the device has. */
function moveToMemory(): void {
  const tab = tabStorage()
  memory = createMemory()
  for (const key of [MARK_KEY, ...TEXT_KEYS]) {
    const text = tab.getItem(key)
    if (text !== null) memory.setItem(key, text)
    tab.removeItem(key)
  }
}

export function attempt(write: () => void): boolean {
  try {
    write()
    return true
  } catch {
    return false
  }
}

const storageOf = (place: Place) => (place === 'tab' ? tabStorage() : deviceStorage())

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

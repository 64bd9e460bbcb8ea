import { START_FEN } from '@/core/board/position'
import { isJsonObject, type JsonObject, readJson } from '@/core/records/jsonValue'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { holdsTree } from '@/core/tree/treeSnapshot'

/* The texts in which a browser keeps the game of a board, and what they tell about it. */

export const TREE_KEY = 'QIVORA_MOVE_TREE'
export const POINTER_KEY = 'QIVORA_MOVE_TREE_PTR'
export const OPEN_RECORD_KEY = 'QIVORA_CLOUD_RECORD'
export const TEXT_KEYS = [TREE_KEY, POINTER_KEY, OPEN_RECORD_KEY] as const

/** The texts of one game; null for one that it doesn't have. */
export type BoardTexts = Record<(typeof TEXT_KEYS)[number], string | null>

export const NO_TEXTS: BoardTexts = {
  [TREE_KEY]: null,
  [POINTER_KEY]: null,
  [OPEN_RECORD_KEY]: null,
}

export const hasGame = (texts: BoardTexts) =>
  texts[TREE_KEY] !== null || texts[OPEN_RECORD_KEY] !== null

/** Whether nothing has happened on the board yet. */
export function isEmpty(texts: BoardTexts): boolean {
  const tree = recordOf(texts) ? null : readTree(texts)
  return tree !== null && holdsTree(new MoveTreeNode({ fen: START_FEN }), tree)
}

export const isRecord = (texts: BoardTexts) => recordOf(texts) !== null

/** Whether the game is wholly in a record of its user. */
export function isSaved(texts: BoardTexts): boolean {
  const record = recordOf(texts)
  return record !== null && (record.dirty !== true || record.scoresOnly === true)
}

export function recordIdOf(text: string | null): string | null {
  const record = readJson(text)
  return isJsonObject(record) && typeof record.id === 'string' ? record.id : null
}

/** The user whose game it is; undefined where nobody has been signed in with it. */
export function ownerOf(texts: BoardTexts): string | undefined {
  const { owner } = recordOf(texts) ?? readGame(texts, '"owner":"') ?? {}
  return typeof owner === 'string' ? owner : undefined
}

/** Says whose game it is. Records know that by themselves. */
export function withOwner(texts: BoardTexts, owner: string): BoardTexts {
  if (recordOf(texts)) return texts
  const game = readJson(texts[TREE_KEY])
  return isJsonObject(game) ? { ...texts, [TREE_KEY]: JSON.stringify({ ...game, owner }) } : texts
}

function recordOf(texts: BoardTexts): JsonObject | null {
  const record = readJson(texts[OPEN_RECORD_KEY])
  if (isJsonObject(record)) return record
  // Where there was no room for a copy of the record, the game's own text tells of it.
  const game = readGame(texts, '"record":{')
  return isJsonObject(game?.record) ? game.record : null
}

/** Most games needn't be read to know that the sign isn't there. */
function readGame(texts: BoardTexts, sign: string): JsonObject | null {
  const text = texts[TREE_KEY]
  const game = text?.includes(sign) && readJson(text)
  return isJsonObject(game) ? game : null
}

/** Whether nothing of another game would be lost where this one is: moves, notes, and whom and what they belong to. */
export function hasAllOf(whole: BoardTexts, part: BoardTexts): boolean {
  const owner = ownerOf(part)
  if (owner !== undefined && owner !== ownerOf(whole)) return false
  const recordId = recordIdOf(part[OPEN_RECORD_KEY])
  if (recordId && recordId !== recordIdOf(whole[OPEN_RECORD_KEY])) return false
  const [tree, wanted] = [whole, part].map(readTree)
  return tree !== null && wanted !== null && holdsTree(tree, wanted)
}

/** A record that was just opened is written first. The game's own text is still that of the last one then. */
function readTree(texts: BoardTexts): MoveTreeNode | null {
  const game = recordOf(texts)?.content ?? readJson(texts[TREE_KEY])
  if (!isJsonObject(game) || typeof game.moveTree !== 'string') return null
  try {
    return MoveTreeNode.deserialize(game.moveTree)
  } catch {
    return null
  }
}

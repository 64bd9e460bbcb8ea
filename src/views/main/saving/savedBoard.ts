import { showFailToast } from 'vant'
import { START_FEN } from '@/core/board/position'
import type { MoveTreeParts } from '@/core/game/storedGame'
import type { Xiangqi } from '@/core/game/xiangqi'
import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { isTreeSnapshot, snapshotTree, type TreeSnapshot } from '@/core/tree/treeSnapshot'
import { translate } from '@/locales'
import { POINTER_KEY, TREE_KEY } from '@/services/boardTexts'
import { readKeptText } from '@/services/keptBoards'
import { writeStoredText } from '@/services/keyValueStorage'
import { getContentForCloud, treePartsOf } from '../record/recordContent'
import { type RecordInfo, readRecordInfo } from '../record/recordInfo'
import {
  readStoredRecord,
  type StoredCloudRecord,
  type StoredRecordInfo,
} from '../record/storedRecord'
import type { KeptBoard } from './useKeptBoard'
import type { LastKept } from './useLastKept'

/** What is known of a game besides its moves. The device keeps it in the same text. */
export interface BoardMarks {
  /** How the game began here, or is kept elsewhere; missing where nothing has changed since. */
  boardBaseline?: TreeSnapshot
  /** What was written about a game that isn't saved yet. */
  draft?: Partial<RecordInfo>
  /** Who was signed in with it. Nobody else who signs in is shown it. */
  owner?: string
}

type StoredBoard = MoveTreeParts &
  BoardMarks & {
    /** Whose moves these are, where there was no room for a copy of the record. */
    record?: StoredRecordInfo | null
  }

/** A record on the board knows itself what became of it. */
export function describeBoard(
  recordId: string | null | undefined,
  draft: BoardMarks['draft'] | null,
  lastKept: LastKept,
  owner: string | null = null,
): BoardMarks {
  if (recordId) return {}
  const isChanged = lastKept.change.value !== 'same'
  return {
    ...(draft && { draft }),
    ...(isChanged && { boardBaseline: lastKept.kept.value.tree }),
    // An empty board would wait for its user in the place of a game.
    ...(owner && !lastKept.isEmpty.value && { owner }),
  }
}

/** Answers whether the device keeps it. Where that has its tree already, only the place in it is written. */
export function writeSavedBoard(
  game: Xiangqi,
  tree: StoredBoard | null,
  keep: KeptBoard['keep'],
): boolean {
  const isKept = keep({
    ...(tree && { [TREE_KEY]: boardText(tree) }),
    [POINTER_KEY]: game.serializeMoveTreePtr(),
  })
  if (isKept || !tree?.record) return isKept
  return writeSavedBoard(game, { ...tree, record: null }, keep)
}

/** Older browsers can't write the beginning of a game that is thousands of moves deep. The game goes first. */
function boardText(tree: StoredBoard): string {
  try {
    return JSON.stringify(tree)
  } catch {
    return JSON.stringify({ ...tree, boardBaseline: undefined })
  }
}

/** Puts the game of the last visit on the board. */
export function restoreSavedBoard(
  game: Xiangqi,
): BoardMarks & { record: StoredCloudRecord | null } {
  const tree = readKeptText(TREE_KEY)
  const restored = game.deserialize(tree, readKeptText(POINTER_KEY))
  if (restored === false) setUnreadableAside([TREE_KEY, POINTER_KEY])
  const stored: unknown = restored && tree ? JSON.parse(tree) : null
  if (!isJsonObject(stored)) return { record: null }
  return { ...readMarks(stored), record: readRecord(game, stored.record) }
}

function readRecord(game: Xiangqi, info: unknown): StoredCloudRecord | null {
  if (!isJsonObject(info)) return null
  const content = getContentForCloud(game, treePartsOf(game, info.manual === true))
  return readStoredRecord({ ...info, content })
}

/** Older versions marked a position that was set up, and kept games from lists under another name. */
function readMarks(stored: JsonObject): BoardMarks {
  const { boardEdited, readingBaseline, boardBaseline, draft, owner } = stored
  const setUp = boardEdited === true && snapshotTree(new MoveTreeNode({ fen: START_FEN }))
  const baseline = [setUp, readingBaseline, boardBaseline].find(isTreeSnapshot)
  return {
    ...(baseline && { boardBaseline: baseline }),
    ...(isJsonObject(draft) && { draft: readRecordInfo(draft) }),
    ...(typeof owner === 'string' && { owner }),
  }
}

/** The next save would overwrite these texts. They wait for a version that can read them. */
export function setUnreadableAside(keys: readonly Parameters<typeof readKeptText>[0][]): void {
  for (const key of keys) {
    const text = readKeptText(key)
    if (text !== null) writeStoredText(`${key}_UNREADABLE`, text)
  }
  showFailToast(translate('gui.record.loadFailed'))
}

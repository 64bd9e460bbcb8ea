import { showFailToast } from 'vant'
import { START_FEN } from '@/core/board/position'
import type { MoveTreeParts } from '@/core/game/storedGame'
import type { Xiangqi } from '@/core/game/xiangqi'
import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { isTreeSnapshot, snapshotTree, type TreeSnapshot } from '@/core/tree/treeSnapshot'
import { translate } from '@/locales'
import { POINTER_KEY, readKeptText, TREE_KEY } from '@/services/keptBoards'
import { writeStoredText } from '@/services/keyValueStorage'
import { type RecordInfo, readRecordInfo } from '../record/recordInfo'
import type { KeptBoard } from './useKeptBoard'
import type { LastKept } from './useLastKept'

/** What is known of a game besides its moves. The device keeps it in the same text. */
export interface BoardMarks {
  /** How the game began here, or is kept elsewhere; missing where nothing has changed since. */
  boardBaseline?: TreeSnapshot
  /** What was written about a game that isn't saved yet. */
  draft?: Partial<RecordInfo>
}

/** A record on the board knows itself what became of it. */
export function describeBoard(
  recordId: string | null | undefined,
  draft: BoardMarks['draft'] | null,
  lastKept: LastKept,
): BoardMarks {
  if (recordId) return {}
  const isChanged = lastKept.change.value !== 'same'
  return { ...(draft && { draft }), ...(isChanged && { boardBaseline: lastKept.kept.value.tree }) }
}

/** Answers whether the device keeps it. Where that has its tree already, only the place in it is written. */
export function writeSavedBoard(
  game: Xiangqi,
  tree: (MoveTreeParts & BoardMarks) | null,
  keep: KeptBoard['keep'],
): boolean {
  return keep({
    ...(tree && { [TREE_KEY]: boardText(tree) }),
    [POINTER_KEY]: game.serializeMoveTreePtr(),
  })
}

/** Older browsers can't write the beginning of a game that is thousands of moves deep. The game goes first. */
function boardText(tree: MoveTreeParts & BoardMarks): string {
  try {
    return JSON.stringify(tree)
  } catch {
    return JSON.stringify({ ...tree, boardBaseline: undefined })
  }
}

/** Puts the game of the last visit on the board. */
export function restoreSavedBoard(game: Xiangqi): BoardMarks {
  const tree = readKeptText(TREE_KEY)
  const restored = game.deserialize(tree, readKeptText(POINTER_KEY))
  if (restored === false) setUnreadableAside([TREE_KEY, POINTER_KEY])
  const stored: unknown = restored && tree ? JSON.parse(tree) : null
  return isJsonObject(stored) ? readMarks(stored) : {}
}

/** Older versions marked a position that was set up, and kept games from lists under another name. */
function readMarks({ boardEdited, readingBaseline, boardBaseline, draft }: JsonObject): BoardMarks {
  const setUp = boardEdited === true && snapshotTree(new MoveTreeNode({ fen: START_FEN }))
  const baseline = [setUp, readingBaseline, boardBaseline].find(isTreeSnapshot)
  return {
    ...(baseline && { boardBaseline: baseline }),
    ...(isJsonObject(draft) && { draft: readRecordInfo(draft) }),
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

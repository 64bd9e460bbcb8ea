import { showFailToast } from 'vant'
import { samePosition, START_FEN } from '@/core/board/position'
import type { Xiangqi } from '@/core/game/xiangqi'
import { isJsonObject, type JsonObject } from '@/core/records/jsonValue'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { isTreeSnapshot, snapshotTree, type TreeSnapshot } from '@/core/tree/treeSnapshot'
import { translate } from '@/locales'
import { POINTER_KEY, readKeptText, TREE_KEY } from '@/services/keptBoards'
import { writeStoredText } from '@/services/keyValueStorage'
import { type RecordInfo, readRecordInfo } from '../record/recordInfo'

/** What is known of a game besides its moves. The device keeps it in the same text. */
export interface BoardMarks {
  /** The position was set up by hand. */
  boardEdited: boolean
  /** How the game began here; missing where nothing has changed since. */
  boardBaseline?: TreeSnapshot
  /** The same, of a game that came from a list or a file and was changed here. */
  readingBaseline?: TreeSnapshot
  readingDirty?: boolean
  /** What was written about a game that isn't saved yet. */
  draft?: Partial<RecordInfo>
}

/** Puts the game of the last visit on the board. */
export function restoreSavedBoard(game: Xiangqi): BoardMarks {
  const tree = readKeptText(TREE_KEY)
  const restored = game.deserialize(tree, readKeptText(POINTER_KEY))
  if (restored === false) setUnreadableAside([TREE_KEY, POINTER_KEY])
  const stored: unknown = restored && tree ? JSON.parse(tree) : null
  return isJsonObject(stored)
    ? readMarks(stored, game.moveTree.getRoot().getFen() ?? '')
    : { boardEdited: false }
}

function readMarks(stored: JsonObject, startFen: string): BoardMarks {
  const { readingDirty, draft } = stored
  const baseline = (name: string) => {
    const value = stored[name]
    return isTreeSnapshot(value) ? value : undefined
  }
  const boardBaseline = baseline('boardBaseline')
  const readingBaseline = baseline('readingBaseline')
  const boardEdited = stored.boardEdited === true
  // Older versions set this mark for mere notes, too, and kept no beginning to tell them by.
  const hasNotesOnly = boardEdited && !boardBaseline && samePosition(startFen, START_FEN)
  return {
    boardEdited: boardEdited && !hasNotesOnly,
    boardBaseline: hasNotesOnly ? snapshotTree(new MoveTreeNode({ fen: startFen })) : boardBaseline,
    ...(readingBaseline && { readingBaseline, readingDirty: readingDirty === true }),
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

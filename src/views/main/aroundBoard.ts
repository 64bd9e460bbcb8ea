import type { ChessBoardProps } from '@/board/chessBoardProps'
import type { MenuPlace } from '@/board/input/useBoardInput'

/** What the board and its place depend on of all that comes after the first frame. */
export interface AroundBoard {
  showEdit: boolean
  /** A sheet covers the panels under the board. */
  isSheetOpen: boolean
  /** A bar above the board says that the game is somebody else's. */
  isReadonly: boolean
  /** A bar above the board leads through the list that is read. */
  isReading: boolean
  /** Another game is on its way. */
  isLoading: boolean
  /** Meanwhile nothing may change the one that it replaces. */
  blockInput: (event: Event) => void
  /** What the board shows beside the position. */
  marks: Partial<ChessBoardProps>
  editBoard: (fen: string) => void
  openReview: () => void
  openMenu: (place: MenuPlace) => void
}

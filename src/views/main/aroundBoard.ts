import type { ChessBoardProps } from '@/board/chessBoardProps'
import type { MenuPlace } from '@/board/input/useBoardInput'

/** What the board and its place depend on of all that comes after the first frame. */
export interface AroundBoard {
  showEdit: boolean
  /** A sheet covers the panels under the board. */
  isSheetOpen: boolean
  /** Somebody else's game is on the board, and says so above it. */
  isReadonly: boolean
  /** So does a list that is read. */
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

import type { MoveCord, Point } from '@/core/types'
import type { SkinDescriptor } from '@/services/skinRecord'
import type { CandidateArrow, HintMoves, MoveVariant, ReviewPreview } from './boardMarks'
import type { MenuPlace } from './input/useBoardInput'
import type { BoardRules } from './rules/boardRules'
import type { VisibleBoard } from './useBoardLook'

export interface ChessBoardProps {
  pieceSkin: SkinDescriptor
  boardSkin: SkinDescriptor
  /** The position is being set up. */
  showEdit?: boolean
  /** Arrows of the engine and of moves kept from it. */
  showArrows?: boolean
  /** File numbers. */
  showBoardLabel?: boolean
  /** A host that changes the hints in place calls `animate`. */
  bestmoveHint?: HintMoves
  ponderHint?: HintMoves
  flipBoard?: boolean
  flipHorizontal?: boolean
  lastMove?: MoveCord | null
  /** For those who can't see it. */
  lastMoveName?: string
  moveVariants?: readonly MoveVariant[]
  /** In coordinates, such as "h2e2". */
  banMoves?: readonly string[]
  /** Seconds; at 0 pieces jump. */
  animationTime?: number
  showLastMoveUsingArrow?: boolean
  showMoveVariants?: boolean
  /** Degrees. */
  arrowHeadAngle?: number
  arrowLabelScale?: number
  /** Percent. */
  pieceScaleRate?: number
  /** Quality of the last move. */
  moveClassification?: string | null
  reviewPreview?: ReviewPreview | null
  /** Take the place of `moveVariants`. */
  candidateArrows?: readonly CandidateArrow[] | null
  rules?: BoardRules
}

export interface ChessBoardEvents {
  /** Asked for by a tap; the host moves the piece. */
  makeMove: [from: Point, to: Point]
  /** The position was changed while it is set up. */
  editBoard: [fen: string]
  /** After every load of pictures, also one with failures. */
  resourceReady: []
  /** The board or some piece can't be seen, or can be again. */
  incomplete: [isIncomplete: boolean]
  classificationClick: []
  'board-menu': [place: MenuPlace]
  visibleBoard: [visible: VisibleBoard]
}

/*
 * Draws the sprites of one frame in two passes: first those that lie on the board, then the lifted
 * ones, each with its shadow. `spriteCenter` finds the place of a sprite between start and target,
 * and `drawSprite` adds the turning over. Nothing here advances an animation; progress is read
 * from the sprites and from the time of the frame.
 */
import type { PieceSprite } from '../motion/pieceSprite'
import type { LiftPose } from '../motion/selectionLift'
import { isSameSquare, type Spot, squareCenter } from '../squares'
import { type BoardStage, drawPiece, type Pen } from './boardStage'

export interface PieceScene {
  sprites: readonly PieceSprite[]
  poses: readonly LiftPose[]
  /** Of the frame, in milliseconds. */
  time: number
}

const LIFT_SHADOW = { drop: 0.06, width: 0.52, height: 0.48, alpha: 0.28 }
const FLIP_SWELL = 0.06
/** Edge on, a piece would vanish. */
const MIN_FLIP_WIDTH = 0.02

/** Moving pieces pass over those that stand, later ones over earlier ones, and lifted pieces over all. */
export function drawPieces(pen: Pen, stage: BoardStage, { sprites, poses, time }: PieceScene) {
  const lifted: { sprite: PieceSprite; pose: LiftPose }[] = []
  // The sprite with the least progress is drawn last and so lies on top. `toSorted` leaves the
  // scene's list untouched and keeps the order of equals.
  for (const sprite of sprites.toSorted((a, b) => b.animationProgress - a.animationProgress)) {
    const pose = poseOf(sprite, poses)
    if (pose) lifted.push({ sprite, pose })
    else drawSprite(pen, stage, sprite, spriteCenter(sprite, stage), time)
  }
  for (const { sprite, pose } of lifted) {
    const { x, y } = spriteCenter(sprite, stage)
    const width = stage.geometry.pieceWidth
    drawLiftShadow(pen, { x, y }, width, pose.shadow)
    // The rise is a share of the piece's width. Only the piece goes up; its shadow stays at the
    // square.
    drawSprite(pen, stage, sprite, { x, y: y - pose.rise * width }, time, pose.scale)
  }
}

/** The square is lifted, not the piece: one that sets out settles on its way. */
function poseOf(sprite: PieceSprite, poses: readonly LiftPose[]): LiftPose | undefined {
  // Captured pieces and those that come from the tray are never lifted, even if their position
  // equals a lifted square.
  if (poses.length === 0 || sprite.captured || sprite.trayFrom) return undefined
  return poses.find(({ square }) => isSameSquare(square, sprite.position))
}

export function spriteCenter(sprite: PieceSprite, { geometry, view }: BoardStage): Spot {
  const start = sprite.trayFrom ?? squareCenter(sprite.position, geometry, view)
  if (!sprite.target) return start
  const end = sprite.trayTo ?? squareCenter(sprite.target, geometry, view)
  const { travelled } = sprite
  // A straight line: from x 100 to x 200 with 0.25 travelled, the centre is at 125.
  return { x: start.x + (end.x - start.x) * travelled, y: start.y + (end.y - start.y) * travelled }
}

/** A piece that turns over narrows to its edge and widens again with its other face. */
function drawSprite(
  pen: Pen,
  stage: BoardStage,
  sprite: PieceSprite,
  center: Spot,
  time: number,
  scale = 1,
): void {
  // A piece that isn't turning counts as fully turned: 1 gives its own face at full width and no
  // swell.
  const flip = sprite.flipProgress(time) ?? 1
  const face = flip < 0.5 && sprite.flipFrom !== null ? sprite.flipFrom : sprite.piece
  const swell = scale * (1 + FLIP_SWELL * Math.sin(Math.PI * flip))
  // At 0.25 the width factor is 0.5, and at 0.5 it would be 0, so 0.02 is used. The face changes
  // at that same moment, when the piece is narrowest.
  const narrowing = Math.max(MIN_FLIP_WIDTH, Math.abs(1 - 2 * flip))
  drawPiece(pen, stage, face, center, { x: swell * narrowing, y: swell })
}

function drawLiftShadow(pen: Pen, { x, y }: Spot, pieceWidth: number, strength: number): void {
  if (strength <= 0) return
  // The gradient has radius 1 around the origin. The scale below stretches it together with the
  // circle into an ellipse.
  const shade = pen.createRadialGradient(0, 0, 0, 0, 0, 1)
  shade.addColorStop(0, `rgba(0, 0, 0, ${LIFT_SHADOW.alpha * strength})`)
  shade.addColorStop(0.75, `rgba(0, 0, 0, ${LIFT_SHADOW.alpha * strength})`)
  shade.addColorStop(1, 'rgba(0, 0, 0, 0)')
  pen.save()
  pen.translate(x, y + LIFT_SHADOW.drop * pieceWidth)
  pen.scale(LIFT_SHADOW.width * pieceWidth, LIFT_SHADOW.height * pieceWidth)
  pen.fillStyle = shade
  pen.beginPath()
  pen.arc(0, 0, 1, 0, 2 * Math.PI)
  pen.fill()
  pen.restore()
}

/*
 * Gathers the state of the board into one scene per frame and hands it to `drawBoard`. A frame
 * first advances the pieces, then, if the board is shown, samples the lift, builds the scene and
 * draws it; the loop goes on while either is busy. `setCanvases` has to be called before anything
 * can be drawn, and the background gets its own canvas only after the first frame. Besides the
 * canvases, drawing updates `marker`, the place of an element on the page, and `badge`, which
 * `drawnBadge` hands out.
 */
import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { isOnBoard } from '@/core/board/position'
import { toPoint } from '@/core/game/steps'
import type { MoveCord } from '@/core/types'
import type { ChessBoardProps } from '../chessBoardProps'
import type { useBoardEditing } from '../editing/useBoardEditing'
import type { useTray } from '../editing/useTray'
import type { PieceDrag } from '../input/pieceDrag'
import { idleMoment } from '../idleMoment'
import { FrameLoop } from '../motion/frameLoop'
import { REFERENCE_BOARD_WIDTH } from '../geometry'
import type { Size } from '../imagePixels'
import type { LiftPose } from '../motion/selectionLift'
import { squareCenter } from '../squares'
import type { useBoardImages } from '../useBoardImages'
import type { useBoardLook } from '../useBoardLook'
import type { useBoardPlay } from '../useBoardPlay'
import { listBoardArrows } from './boardArrows'
import { type BoardStage, FULL_SCALE, type Pen } from './boardStage'
import { CachedLayer } from './cachedLayer'
import { type BoardLayers, type BoardScene, drawBoard } from './drawBoard'
import { fitPictures } from './fitPictures'
import { type LastMoveScene, type MarkerPlace, markerPlace } from './drawLastMove'
import type { GhostPiece, OverlayScene } from './drawOverlay'
import { type FileLabelScene, visibleFileLabels } from './fileLabels'
import { spriteCenter } from './drawPieces'
import type { TrayScene } from '../editing/drawTray'
import { type MoveBadge, placeMoveBadge } from './moveBadge'

/**
 * `isShown` goes into a computed value and `canvasSize` into a watcher, so both have to read
 * reactive state for a change to be noticed. They and `drag` are called without their object and
 * can't rely on `this`.
 */
export interface DrawnBoard {
  props: Readonly<Required<ChessBoardProps>>
  images: Pick<ReturnType<typeof useBoardImages>, 'imgResources' | 'imgResourceReady'>
  look: ReturnType<typeof useBoardLook>
  play: ReturnType<typeof useBoardPlay>
  tray: ReturnType<typeof useTray>
  editing: ReturnType<typeof useBoardEditing>
  drag(): PieceDrag | null
  isShown(): boolean
  /** Of a canvas with the whole board; null before the board has a place on the page. */
  canvasSize(): Size | null
}

/** Draws the board whenever something asks for a frame, and goes on while anything moves. */
export function useBoardDrawing(board: DrawnBoard) {
  const { props, images, look, play, tray, editing, drag } = board
  /** Behind another screen pieces go on moving, but nobody sees them. */
  const isShown = computed(board.isShown)
  // Computed, so frames share the fitted pictures until the images, the geometry or the canvas
  // size change. Without a canvas the width is 0, and `fitPictures` then hands the pictures back
  // as they are.
  const fittedImages = computed(() => {
    const { width = 0 } = board.canvasSize() ?? {}
    return fitPictures(
      images.imgResources.value,
      look.geometry.value,
      width / REFERENCE_BOARD_WIDTH,
    )
  })
  const marker = shallowRef<MarkerPlace | null>(null)
  let layers: BoardLayers | null = null
  let badge: MoveBadge | null = null
  // Set by `separateBackground` and called by the first `draw` that gets through.
  let onFirstFrame: (() => void) | null = null

  const frameLoop = new FrameLoop((time) => {
    const isMoving = play.position.advance(props.animationTime, time)
    // Drawing has its own statement before the `||` below; inside that expression it would be
    // skipped whenever a piece moves.
    const isLiftBusy = isShown.value && draw(time, isMoving)
    return isMoving || isLiftBusy
  })
  // Ends the loop together with the scope that uses this function.
  onScopeDispose(() => frameLoop.dispose())
  watch(board.canvasSize, () => frameLoop.request())
  // At once, or the board would come back for a moment as it was left.
  watch(isShown, (isBack) => isBack && drawNow(), { flush: 'sync' })

  /** Draws without waiting for a frame, but for what moves. */
  function drawNow(): void {
    // `isMoving` stays false here, so `drawBoard` doesn't put the background off. Pieces aren't
    // advanced either; only a busy lift asks for a further frame.
    if (draw(performance.now())) frameLoop.request()
  }

  /** Answers whether a lifted piece needs another frame. */
  function draw(time: number, isMoving = false): boolean {
    const size = board.canvasSize()
    // False also means that nothing was drawn, so the loop doesn't keep running just to wait for
    // canvases, a size or images.
    if (!layers || !size || !images.imgResourceReady.value) return false
    const { poses, busy } = play.sampleLift(time)
    const scene = sceneOf({ images: fittedImages.value, isFitted: true }, poses, time, isMoving)
    drawBoard(layers, scene, size)
    const place = scene.lastMove && markerPlace(scene.lastMove, scene)
    // `markerPlace` builds a new object each time, and a shallow ref reports any new object as a
    // change. Comparing the values keeps a resting mark from causing updates with each frame.
    if (!isSamePlace(place, marker.value)) marker.value = place
    onFirstFrame?.()
    // Cleared after the call, so later frames don't call it again.
    onFirstFrame = null
    return busy
  }

  function sceneOf(
    pictures: Pick<BoardStage, 'images' | 'isFitted'>,
    poses: readonly LiftPose[],
    time: number,
    isMoving: boolean,
  ): BoardScene {
    const stage: BoardStage = {
      ...pictures,
      geometry: look.geometry.value,
      view: { flipBoard: props.flipBoard, flipHorizontal: props.flipHorizontal },
    }
    const lastMove = lastMoveScene()
    // Building a scene also renews `badge`, and without a last move it becomes null.
    badge = lastMove && placeBadge(stage, lastMove)
    // The badge goes to exactly one layer: to the pieces while its piece moves, otherwise to the
    // overlay. In the overlay a moving badge would change that layer's content, and have it
    // painted anew, with each frame.
    const isBadgeMoving = lastMove?.sprite?.isInAnimation ?? false
    return {
      ...stage,
      time,
      isMoving,
      poses,
      fileLabels: fileLabelScene(lastMove),
      sprites: standingSprites(),
      tray: props.showEdit ? trayScene() : null,
      lastMove,
      movingBadge: isBadgeMoving ? badge : null,
      overlay: overlayScene(stage, isBadgeMoving ? null : badge),
    }
  }

  /** The first touch of a canvas takes longer than most drawing, so the first frame does with one. */
  async function separateBackground(pen: Pen): Promise<void> {
    // The promise is resolved by `draw`. Until then `layers.background` is null, and `drawBoard`
    // paints the board beneath the pieces on their own canvas.
    await new Promise<void>((resolve) => (onFirstFrame = resolve))
    await idleMoment()
    if (!layers) return
    // From here on the pieces' content no longer includes the board, so their canvas is repainted
    // without it. `drawNow` paints the new background in the same call, so the board isn't missing
    // in between.
    layers.background = new CachedLayer(pen)
    drawNow()
  }

  function fileLabelScene(move: LastMoveScene | null): FileLabelScene {
    // With an arrow no mark is drawn on the square of departure, so its number needn't give way.
    const marked = move && !move.usesArrow ? move.lastMove[0] : null
    const labels = props.showBoardLabel
      ? visibleFileLabels(play.position.chessBoard, marked, look.geometry.value)
      : []
    // Without labels this stays false, so a change of the tray's darkness doesn't have the
    // background painted anew.
    return { labels, isOnDark: labels.length > 0 && tray.trayIsDark.value }
  }

  /** All but the one under the pointer. */
  function standingSprites() {
    const source = drag()?.source
    // A piece dragged out of the tray has left no square, so all the sprites stay.
    if (source?.kind !== 'board') return play.position.chessPieces
    const dragged = play.position.spriteOn(source.from)
    return play.position.chessPieces.filter((sprite) => sprite !== dragged)
  }

  function trayScene(): TrayScene {
    const { selection } = play
    return {
      layout: tray.trayLayout.value,
      palette: tray.trayColors.value,
      isDark: tray.trayIsDark.value,
      pieces: tray.trayPieces.value,
      selectedSlot: selection.value.kind === 'tray' ? selection.value.slot : null,
    }
  }

  function lastMoveScene(): LastMoveScene | null {
    const { lastMove } = props
    // Without a last move there is no arrow, no turning mark and no quality mark either, so
    // editing hides them all.
    if (props.showEdit || !isDrawable(lastMove)) return null
    return {
      lastMove,
      sprite: play.position.spriteOn(lastMove[1]),
      usesArrow: props.showLastMoveUsingArrow,
      arrowHeadAngle: props.arrowHeadAngle,
      markerMode: look.markerMode.value,
      pieceDisc: look.pieceDisc.value,
    }
  }

  function placeBadge(stage: BoardStage, { lastMove, sprite }: LastMoveScene): MoveBadge | null {
    if (!props.moveClassification) return null
    // Following the sprite lets the mark travel with a piece that is still on its way.
    const center = sprite
      ? spriteCenter(sprite, stage)
      : squareCenter(lastMove[1], stage.geometry, stage.view)
    return placeMoveBadge(props.moveClassification, center, stage.geometry)
  }

  function overlayScene(stage: BoardStage, standingBadge: MoveBadge | null): OverlayScene {
    // While a position is set up no arrows are shown, whatever the props hold.
    const arrows = props.showEdit ? { tree: [], engine: [] } : listBoardArrows(props)
    return {
      badge: standingBadge,
      treeArrows: arrows.tree,
      engineArrows: arrows.engine,
      arrowLabelScale: props.arrowLabelScale,
      occupied: Array.from(play.position.chessBoard.keys())
        .filter((index) => play.position.chessBoard[index] !== 0)
        .map(toPoint),
      targets: play.moveMap.value,
      boxedSquare: look.liftsSelection.value ? null : play.selectedPos.value,
      ghost: ghostPiece(stage),
    }
  }

  function ghostPiece({ geometry, view }: BoardStage): GhostPiece | null {
    const dragged = drag()
    // A drag comes before a hover. Its ghost follows the pointer freely, while the one below sits
    // at the centre of its square.
    if (dragged) return { piece: dragged.source.piece, center: dragged.spot, isDragged: true }
    const hover = editing.hoverGhost.value
    if (!hover) return null
    const center = squareCenter(hover.square, geometry, view)
    return { piece: hover.piece, center, isDragged: false }
  }

  return {
    /** Where the element of the last-move mark belongs; null while it is hidden. */
    marker,
    frameLoop,
    /** Canvases from the lowest to the uppermost. */
    setCanvases(background: Pen, pieces: Pen, overlay: Pen, trayPen: Pen): void {
      layers = {
        background: null,
        pieces: new CachedLayer(pieces),
        overlay: new CachedLayer(overlay),
        tray: new CachedLayer(trayPen),
      }
      // It isn't awaited, but runs up to its first `await` at once, so its callback is in place
      // before the frame requested below.
      void separateBackground(background)
      frameLoop.request()
    },
    drawNow,
    /** What is shown now, for a picture of it; null while nothing is. */
    pictureScene(): BoardScene | null {
      if (!layers || !images.imgResourceReady.value) return null
      const { imgResources } = images
      // Fitted at `FULL_SCALE` instead of the canvas's size, so the picture doesn't depend on how
      // large the board is on the page.
      const pictures = { images: fitPictures(imgResources.value, look.geometry.value, FULL_SCALE) }
      const time = performance.now()
      // The pieces aren't advanced: they are where the last frame left them, and only the lift is
      // sampled anew.
      return sceneOf(pictures, play.sampleLift(time).poses, time, false)
    },
    /** Paints everything anew after the browser has thrown it away. */
    restoreCanvas(): void {
      // There may be no layers yet, and the background's may still be null. An emptied key never
      // matches, since a new one holds at least width and height, so the next draw paints anew.
      for (const layer of Object.values(layers ?? {})) layer?.invalidate()
      frameLoop.request()
    },
    /** The quality mark as it was last drawn. */
    drawnBadge: () => badge,
  }
}

function isDrawable(move: MoveCord | null): move is MoveCord {
  // For null the length is undefined, so the test fails at once. Squares with fractions or NaN are
  // sorted out before `isOnBoard` sees them.
  return (
    move?.length === 2 &&
    move.every((square) => square.every(Number.isInteger) && isOnBoard(...square))
  )
}

/**
 * Two nulls count as the same place, since both sides read as undefined; null and a real box
 * differ.
 */
function isSamePlace(a: MarkerPlace | null, b: MarkerPlace | null): boolean {
  return (
    a?.ringRadius === b?.ringRadius &&
    a?.box.left === b?.box.left &&
    a?.box.top === b?.box.top &&
    a?.box.width === b?.box.width
  )
}

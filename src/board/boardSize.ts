import { REFERENCE_BOARD_HEIGHT, REFERENCE_BOARD_WIDTH } from './geometry'

/** Band under the board with the pieces to set up a position from, in reference pixels. */
const TRAY_HEIGHT = 124
/** Of its lower corners. */
export const TRAY_RADIUS = 14
export const EDIT_IMAGE_HEIGHT = REFERENCE_BOARD_HEIGHT + TRAY_HEIGHT

/** Height by width, for hosts that keep the board's place before it is there. */
export const BOARD_ASPECT = REFERENCE_BOARD_HEIGHT / REFERENCE_BOARD_WIDTH
export const EDIT_BOARD_ASPECT = EDIT_IMAGE_HEIGHT / REFERENCE_BOARD_WIDTH

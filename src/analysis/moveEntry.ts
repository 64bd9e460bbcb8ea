import type { MoveObject } from '@/core/game/moveList'

/** A move of the line that the screen shows. Lists and graph key their rows by it. */
export interface MoveEntry extends MoveObject {
  /** 1 for the first two moves of the line, 2 for the next two, whichever side begins. */
  id: number
  /** Its place in the line, from 0. */
  index: number
}

/** Stands for the start position, which no move leads to. */
export const START_MOVE_ID = 'startpos'

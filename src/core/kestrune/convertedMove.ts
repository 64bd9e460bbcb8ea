import { defaultFen } from './positionText'

/** A move in another notation, with the position after it. */
export interface ConvertedMove {
  move: string
  movedFen: string
}

/** What a conversion answers when it can't name the move; callers compare the text. */
export function failedMove(text: 'none' | 'None' | '无效着法'): ConvertedMove {
  return { move: text, movedFen: defaultFen }
}

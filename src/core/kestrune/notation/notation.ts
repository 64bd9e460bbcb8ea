import { defaultFen } from '../position/position'
import { RegExp as patterns } from './patterns'

/** In the order in which a text that doesn't name its notation is tried. */
export const notations = ['Chinese', 'WXF', 'ICCS', 'Node', 'Vietnamese'] as const
export type Notation = (typeof notations)[number]

/** Lists of moves say their notation by their first one; the others are turned into these before. */
export function notationOf(move = ''): 'Chinese' | 'WXF' | 'ICCS' {
  const { ICCS, WXF } = patterns()
  if (ICCS.test(move)) return 'ICCS'
  return WXF.test(move) ? 'WXF' : 'Chinese'
}

/** The characters of the Chinese notation and of the text diagram; red's come first, then black's. */
export interface NotationOptions {
  ChineseChar: {
    /** Rook, knight, bishop, advisor, king, cannon, pawn. */
    Piece: string
    /** 1 to 9. */
    Number: string
    /** The places of pawns that share files, 1 to 5. */
    PawnIndex: string
    /** Front, middle, rear, forward, backward, sideways. */
    Text: string
  }
}

export const defaultOptions: NotationOptions = {
  ChineseChar: {
    Piece: '车马相仕帅炮兵车马象士将炮卒',
    Number: '一二三四五六七八九１２３４５６７８９',
    PawnIndex: '一二三四五一二三四五',
    Text: '前中后进退平',
  },
}

/** A move in another notation, with the position after it. */
export interface ConvertedMove {
  move: string
  movedFen: string
}

/** What a conversion answers when it can't name the move; callers compare the text. */
export function failedMove(text: 'none' | 'None' | '无效着法'): ConvertedMove {
  return { move: text, movedFen: defaultFen }
}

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

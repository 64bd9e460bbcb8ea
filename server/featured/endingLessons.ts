/**
 * Holds the endings that are taught, as plain data: seven that red wins, then seven that are
 * drawn. No moves stand here. `endingGames` looks up the line of each lesson by its `fen`, makes
 * the idea the note on the first position, and picks the words for the only moves and for the end
 * by `result`. It keeps the order of the list, so moving a lesson here moves its game too.
 */
export interface EndingLesson {
  title: string
  /**
   * Also the key to the line in endings.json, compared character by character: a changed position
   * needs its line under the new text, or building the games throws on load. Ranks run from
   * black's side to red's, and each adds up to nine points, as in "2NK5": two empty, horse, king,
   * five empty. The "w" gives red the first move.
   */
  fen: string
  idea: string
  /**
   * As it ends with the line that is shown. A win has to end where black has no move left, a draw
   * where the game could go on; `closingNote` tells them apart by this value alone.
   */
  result: '1-0' | '1/2-1/2'
}

/** What decides an ending when few pieces are left. Red attacks, and black has nothing to attack with. */
export const endingLessons: readonly EndingLesson[] = [
  {
    title: '单马胜单将 · Horse against the bare king',
    fen: '4k4/9/9/9/9/9/9/9/9/2NK5 w',
    idea: '帅占一路，马把将逼到无路可走。\nThe king holds a file, and the horse leaves the other king no move.',
    result: '1-0',
  },
  {
    title: '炮仕胜单将 · Cannon and advisor against the bare king',
    fen: '4k4/9/9/9/9/9/9/9/4A4/2C1K4 w',
    idea: '炮需要炮架：有仕就能赢。\nA cannon needs something to shoot over: with an advisor it wins.',
    result: '1-0',
  },
  {
    title: '双兵胜单士 · Two pawns against an advisor',
    fen: '3ak4/9/9/2P3P2/9/9/9/9/9/3K5 w',
    idea: '双兵从两边逼近，不要过早沉底。\nThe pawns come from both sides and don’t sink to the last rank too early.',
    result: '1-0',
  },
  {
    title: '单车胜双象 · Rook against two elephants',
    fen: '2b1k1b2/9/9/9/9/9/9/9/R8/3K5 w',
    idea: '车先捉象，双象难以互保。\nThe rook hunts the elephants, which can’t guard each other for long.',
    result: '1-0',
  },
  {
    title: '单车胜士象 · Rook against advisor and elephant',
    fen: '3ak1b2/9/9/9/9/9/9/9/R8/3K5 w',
    idea: '士象分家，车各个击破。\nAdvisor and elephant stand apart, and the rook takes them one by one.',
    result: '1-0',
  },
  {
    title: '双兵胜单象 · Two pawns against an elephant',
    fen: '4k1b2/9/9/2P3P2/9/9/9/9/9/3K5 w',
    idea: '双兵步步逼近，象守不住两边。\nThe pawns come closer step by step, and the elephant can’t guard both sides.',
    result: '1-0',
  },
  {
    title: '炮仕胜双士 · Cannon and advisor against two advisors',
    fen: '3aka3/9/9/9/9/9/9/9/4A4/2C1K4 w',
    idea: '黑方的士也成了炮架，反而害了自己。\nBlack’s own advisors serve the cannon to shoot over.',
    result: '1-0',
  },
  {
    title: '底兵和单将 · A pawn on the last rank draws',
    fen: '2P6/4k4/9/9/9/9/9/9/9/3K5 w',
    idea: '兵沉到底线，只能横走，赢不了单将。\nOn the last rank the pawn only moves sideways and can’t win.',
    result: '1/2-1/2',
  },
  {
    title: '单炮和单将 · A lone cannon draws',
    fen: '4k4/9/9/9/9/9/9/9/9/2CK5 w',
    idea: '没有仕相作炮架，单炮赢不了单将。\nWithout anything to shoot over the cannon can’t win.',
    result: '1/2-1/2',
  },
  {
    title: '单士和单兵 · An advisor holds a pawn',
    fen: '3ak4/9/9/4P4/9/9/9/9/9/3K5 w',
    idea: '士在将旁，兵逼不死将。\nWith the advisor at its side the king can’t be shut in.',
    result: '1/2-1/2',
  },
  {
    title: '单象和单兵 · An elephant holds a pawn',
    fen: '4k1b2/9/9/4P4/9/9/9/9/9/3K5 w',
    idea: '象总有闲着可走，将守住要点。\nThe elephant always has a move to spare while the king keeps its place.',
    result: '1/2-1/2',
  },
  {
    title: '单象和单马 · An elephant holds a horse',
    fen: '4k1b2/9/9/9/9/9/4N4/9/9/3K5 w',
    idea: '将与象分在两边，马顾不过来。\nKing and elephant stay on different sides, more than the horse can watch.',
    result: '1/2-1/2',
  },
  {
    title: '双士和单马 · Two advisors hold a horse',
    fen: '3ak4/4a4/9/9/9/9/4N4/9/9/3K5 w',
    idea: '双士相连，马无从下手。\nThe advisors guard each other, and the horse finds no way in.',
    result: '1/2-1/2',
  },
  {
    title: '双象和单马 · Two elephants hold a horse',
    fen: '2b1k4/9/4b4/9/9/9/4N4/9/9/3K5 w',
    idea: '双象相连，马无从下手。\nThe elephants guard each other, and the horse finds no way in.',
    result: '1/2-1/2',
  },
]

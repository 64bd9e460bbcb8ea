/**
 * Holds a fixed table of opening lines for Chinese chess, each with its moves, an explanation and
 * a value. Moves are parted by single spaces and alternate from red's first. Red counts files in
 * Chinese numerals and black in digits, each from its own right: 炮二平五 takes red's cannon from file
 * two sideways to file five, 车二进六 takes a rook six steps forward. Each line here ends after a
 * black move, so `edge` is for a position with red to move; 25 means a quarter of a pawn. The
 * array is readonly to the type checker but isn't frozen, so whoever imports it shares the same
 * objects.
 */
export interface Opening {
  /**
   * Chinese first, then English, with ' · ' between them; `idea` holds both languages too, but
   * parts them with a line break, so the two fields can't be split in the same way. The name
   * belongs to the whole line and not to its beginning: the first two entries share their first 14
   * moves and part only at 马七进六 against 炮八平九, and the third leaves them after nine. Whoever looks
   * up a name by moves has to allow for several entries until the lines part.
   */
  name: string
  /** The main line from the start position. */
  moves: string
  /** What it is about, in a sentence. */
  idea: string
  /** What the end of the line is worth to red, in hundredths of a pawn. */
  edge: number
}

/** Lines that every player of the game meets, as they have been played and taught for generations. */
export const openings: readonly Opening[] = [
  {
    name: '中炮过河车对屏风马平炮兑车 · Central cannon against screen horses, rook exchange offered',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 车二进六 炮8平9 车二平三 炮9退1 马八进七 士4进5 马七进六 炮9平7 车三平四 马7进8',
    idea: '红车过河压住黑马，黑方平炮邀兑，争夺由此展开。\nRed’s rook presses from across the river, and black offers to exchange it.',
    edge: 25,
  },
  {
    name: '五九炮对屏风马平炮兑车 · Cannon to the edge against screen horses',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 车二进六 炮8平9 车二平三 炮9退1 马八进七 士4进5 炮八平九 炮9平7 车三平二 马7进8 车九平八 车1平2',
    idea: '红炮平边，让左车早出。\nRed’s second cannon goes to the edge, so that the left rook comes out early.',
    edge: 20,
  },
  {
    name: '中炮过河车对屏风马左马盘河 · Central cannon against the river horse',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 车二进六 马7进6 马八进七 象3进5 炮八平九 卒7进1',
    idea: '黑马跃上河口，准备反击过河车。\nBlack’s horse jumps to the river to strike back at the rook.',
    edge: 30,
  },
  {
    name: '中炮对屏风马双炮过河 · Both black cannons cross the river',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 马八进七 炮2进4 兵五进一 炮8进4',
    idea: '黑方双炮过河，以攻代守。\nBoth black cannons cross the river: attack in place of defence.',
    edge: 25,
  },
  {
    name: '五七炮对屏风马进3卒 · Cannons on two files against screen horses',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵三进一 卒3进1 马八进九 卒1进1 炮八平七 马3进2 车九进一 象7进5',
    idea: '红方七路炮瞄准黑方3路线。\nRed’s second cannon aims at black’s third file.',
    edge: 20,
  },
  {
    name: '五六炮对屏风马 · Cannon to the advisor’s file against screen horses',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 马八进九 卒7进1 炮八平六 车1平2 车九平八 炮2进2',
    idea: '红炮占住六路，阵形稳固。\nRed’s second cannon takes the advisor’s file, a solid set-up.',
    edge: 20,
  },
  {
    name: '顺炮直车对横车 · Same-side cannons, straight rook against level rook',
    moves:
      '炮二平五 炮8平5 马二进三 马8进7 车一平二 车9进1 马八进七 车9平4 兵三进一 马2进3 兵七进一 车1进1',
    idea: '双方从同一侧架中炮，红车直出，黑车横出。\nBoth take the middle from the same side. Red’s rook goes up its file, black’s along the rank.',
    edge: 30,
  },
  {
    name: '顺炮直车对缓开车 · Same-side cannons, delayed rook',
    moves: '炮二平五 炮8平5 马二进三 马8进7 车一平二 卒7进1 马八进七 马2进3 兵七进一 炮2进4',
    idea: '黑方缓出车，先用炮过河反击。\nBlack leaves the rook for later and strikes back with a cannon across the river.',
    edge: 25,
  },
  {
    name: '顺炮横车对直车 · Same-side cannons, level rook against straight rook',
    moves: '炮二平五 炮8平5 马二进三 马8进7 车一进一 车9平8 车一平六 车8进4 马八进七 马2进3',
    idea: '红车横出占肋道，黑车直出。\nRed’s rook goes along the rank to the advisor’s file, black’s straight up.',
    edge: 15,
  },
  {
    name: '中炮对左炮封车转列炮 · Opposite cannons after the rook is shut in',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 炮8进4 兵三进一 炮2平5 兵七进一 马2进3 马八进七 车1平2',
    idea: '黑方一炮封住红车，另一炮架中路。\nBlack shuts in a rook with one cannon and puts the other in the middle.',
    edge: 30,
  },
  {
    name: '中炮对列炮 · Opposite cannons',
    moves: '炮二平五 炮2平5 马二进三 马2进3 车一平二 马8进9 马八进七 车1平2',
    idea: '双方从两侧架中炮，对攻激烈。\nBoth take the middle from opposite sides: a sharp game.',
    edge: 40,
  },
  {
    name: '中炮对反宫马 · Central cannon against sandwiched horses',
    moves:
      '炮二平五 马2进3 马二进三 炮8平6 车一平二 马8进7 炮八平六 车1平2 马八进七 炮2平1 兵七进一 卒7进1',
    idea: '黑炮立在双马之间，守中有攻。\nBlack’s cannon stands between the two horses, a defence that can strike back.',
    edge: 30,
  },
  {
    name: '中炮对单提马 · Central cannon against the edge horse',
    moves: '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进1 兵七进一 炮2平4 马八进七 车1平2',
    idea: '黑方一马屯边，出子快，中路稍弱。\nOne black horse goes to the edge: quick to come out, but the middle is weaker.',
    edge: 45,
  },
  {
    name: '仙人指路对卒底炮 · Pawn opening against the cannon behind the pawn',
    moves: '兵七进一 炮2平3 炮二平五 象3进5 马二进三 卒3进1 车一平二 卒3进1 马八进九 车9进1',
    idea: '红方进兵试探，黑炮从卒后瞄准它。\nRed probes with a pawn, and a black cannon aims at it from behind its own.',
    edge: 10,
  },
  {
    name: '对兵局 · Pawn against pawn',
    moves: '兵七进一 卒7进1 炮二平三 炮8平5 马八进七 马8进7 马二进一 车9平8',
    idea: '双方各进一兵，互相试探。\nBoth probe with a pawn and keep their plans open.',
    edge: 10,
  },
  {
    name: '仙人指路对飞象 · Pawn opening against the elephant',
    moves: '兵七进一 象3进5 炮二平五 马2进3 马二进三 卒7进1 车一平二 马8进7',
    idea: '黑方飞象，先守住中路。\nBlack guards the middle with an elephant first.',
    edge: 15,
  },
  {
    name: '飞相对左中炮 · Elephant opening against the central cannon',
    moves: '相三进五 炮8平5 马二进三 马8进7 车一平二 车9平8 马八进七 马2进3 兵七进一 卒7进1',
    idea: '红方先固中路，黑方以中炮争先。\nRed makes the middle firm, and black takes it with a cannon.',
    edge: 0,
  },
  {
    name: '飞相对过宫炮 · Elephant opening against the palace cannon',
    moves: '相三进五 炮8平4 马二进三 马8进7 车一平二 车9平8 兵三进一 卒3进1',
    idea: '黑炮过宫，子力集中在一翼。\nBlack’s cannon crosses the palace, and the pieces gather on one wing.',
    edge: 10,
  },
  {
    name: '飞相对进卒 · Elephant opening against the pawn',
    moves: '相三进五 卒7进1 兵七进一 马8进7 马八进七 马2进1 马二进四 车9进1',
    idea: '双方缓攻，黑方先为马开路。\nA quiet start: black opens the way for a horse.',
    edge: 10,
  },
  {
    name: '起马对进卒 · Horse opening',
    moves: '马二进三 卒7进1 兵七进一 马8进7 马八进七 象3进5 炮八平九 马2进3',
    idea: '红方起马待变，黑方进卒限制这匹马。\nRed brings out a horse and waits, and black’s pawn restrains it.',
    edge: 5,
  },
  {
    name: '过宫炮对左中炮 · Palace cannon',
    moves: '炮二平六 炮8平5 马二进三 马8进7 车一平二 车9平8 马八进七 马2进3 兵七进一 卒7进1',
    idea: '红炮过宫，让右翼的马和车快出。\nRed’s cannon crosses the palace, so that horse and rook of its wing come out quickly.',
    edge: 0,
  },
  {
    name: '士角炮对进卒 · Advisor-corner cannon',
    moves: '炮二平四 卒7进1 马二进三 马8进7 兵七进一 马2进3 马八进七 象3进5',
    idea: '红炮占士角，可攻可守。\nRed’s cannon takes the advisor’s corner, ready to attack or defend.',
    edge: 0,
  },
]

export interface Opening {
  name: string
  /** The main line from the start position. */
  moves: string
  /** What the end of the line is worth to red, in hundredths of a pawn. */
  edge: number
}

/** Lines that every player of the game meets, as they have been played and taught for generations. */
export const openings: readonly Opening[] = [
  {
    name: '中炮过河车对屏风马平炮兑车 · Central cannon against screen horses, rook exchange offered',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 车二进六 炮8平9 车二平三 炮9退1 马八进七 士4进5 马七进六 炮9平7 车三平四 马7进8',
    edge: 25,
  },
  {
    name: '五九炮对屏风马平炮兑车 · Cannon to the edge against screen horses',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 车二进六 炮8平9 车二平三 炮9退1 马八进七 士4进5 炮八平九 炮9平7 车三平二 马7进8 车九平八 车1平2',
    edge: 20,
  },
  {
    name: '中炮过河车对屏风马左马盘河 · Central cannon against the river horse',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 车二进六 马7进6 马八进七 象3进5 炮八平九 卒7进1',
    edge: 30,
  },
  {
    name: '中炮对屏风马双炮过河 · Both black cannons cross the river',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵七进一 卒7进1 马八进七 炮2进4 兵五进一 炮8进4',
    edge: 25,
  },
  {
    name: '五七炮对屏风马进3卒 · Cannons on two files against screen horses',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 兵三进一 卒3进1 马八进九 卒1进1 炮八平七 马3进2 车九进一 象7进5',
    edge: 20,
  },
  {
    name: '五六炮对屏风马 · Cannon to the advisor’s file against screen horses',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进3 马八进九 卒7进1 炮八平六 车1平2 车九平八 炮2进2',
    edge: 20,
  },
  {
    name: '顺炮直车对横车 · Same-side cannons, straight rook against level rook',
    moves:
      '炮二平五 炮8平5 马二进三 马8进7 车一平二 车9进1 马八进七 车9平4 兵三进一 马2进3 兵七进一 车1进1',
    edge: 30,
  },
  {
    name: '顺炮直车对缓开车 · Same-side cannons, delayed rook',
    moves: '炮二平五 炮8平5 马二进三 马8进7 车一平二 卒7进1 马八进七 马2进3 兵七进一 炮2进4',
    edge: 25,
  },
  {
    name: '顺炮横车对直车 · Same-side cannons, level rook against straight rook',
    moves: '炮二平五 炮8平5 马二进三 马8进7 车一进一 车9平8 车一平六 车8进4 马八进七 马2进3',
    edge: 15,
  },
  {
    name: '中炮对左炮封车转列炮 · Opposite cannons after the rook is shut in',
    moves:
      '炮二平五 马8进7 马二进三 车9平8 车一平二 炮8进4 兵三进一 炮2平5 兵七进一 马2进3 马八进七 车1平2',
    edge: 30,
  },
  {
    name: '中炮对列炮 · Opposite cannons',
    moves: '炮二平五 炮2平5 马二进三 马2进3 车一平二 马8进9 马八进七 车1平2',
    edge: 40,
  },
  {
    name: '中炮对反宫马 · Central cannon against sandwiched horses',
    moves:
      '炮二平五 马2进3 马二进三 炮8平6 车一平二 马8进7 炮八平六 车1平2 马八进七 炮2平1 兵七进一 卒7进1',
    edge: 30,
  },
  {
    name: '中炮对单提马 · Central cannon against the edge horse',
    moves: '炮二平五 马8进7 马二进三 车9平8 车一平二 马2进1 兵七进一 炮2平4 马八进七 车1平2',
    edge: 45,
  },
  {
    name: '仙人指路对卒底炮 · Pawn opening against the cannon behind the pawn',
    moves: '兵七进一 炮2平3 炮二平五 象3进5 马二进三 卒3进1 车一平二 卒3进1 马八进九 车9进1',
    edge: 10,
  },
  {
    name: '对兵局 · Pawn against pawn',
    moves: '兵七进一 卒7进1 炮二平三 炮8平5 马八进七 马8进7 马二进一 车9平8',
    edge: 10,
  },
  {
    name: '仙人指路对飞象 · Pawn opening against the elephant',
    moves: '兵七进一 象3进5 炮二平五 马2进3 马二进三 卒7进1 车一平二 马8进7',
    edge: 15,
  },
  {
    name: '飞相对左中炮 · Elephant opening against the central cannon',
    moves: '相三进五 炮8平5 马二进三 马8进7 车一平二 车9平8 马八进七 马2进3 兵七进一 卒7进1',
    edge: 0,
  },
  {
    name: '飞相对过宫炮 · Elephant opening against the palace cannon',
    moves: '相三进五 炮8平4 马二进三 马8进7 车一平二 车9平8 兵三进一 卒3进1',
    edge: 10,
  },
  {
    name: '飞相对进卒 · Elephant opening against the pawn',
    moves: '相三进五 卒7进1 兵七进一 马8进7 马八进七 马2进1 马二进四 车9进1',
    edge: 10,
  },
  {
    name: '起马对进卒 · Horse opening',
    moves: '马二进三 卒7进1 兵七进一 马8进7 马八进七 象3进5 炮八平九 马2进3',
    edge: 5,
  },
  {
    name: '过宫炮对左中炮 · Palace cannon',
    moves: '炮二平六 炮8平5 马二进三 马8进7 车一平二 车9平8 马八进七 马2进3 兵七进一 卒7进1',
    edge: 0,
  },
  {
    name: '士角炮对进卒 · Advisor-corner cannon',
    moves: '炮二平四 卒7进1 马二进三 马8进7 兵七进一 马2进3 马八进七 象3进5',
    edge: 0,
  },
]

import type { MessageRows } from '@/locales/rows'

export const jieqiUi = {
  drawer: {
    jieqi: ['Jieqi', 'Jieqi', 'Jieqi', 'Jieqi'],
    xiangqi: ['Xiangqi', 'Xiangqi', 'Xiangqi', 'Xiangqi'],
  },
  newGame: {
    random: ['Random', 'Random', 'Random', 'Random'],
    randomDesc: ['Random desc', 'Random desc', 'Random desc', 'Random desc'],
    manual: ['Manual', 'Manual', 'Manual', 'Manual'],
    manualDesc: ['Manual desc', 'Manual desc', 'Manual desc', 'Manual desc'],
  },
  menu: {
    promote: ['Promote', 'Promote', 'Promote', 'Promote'],
    deleteFollowing: [
      'Delete following',
      'Delete following',
      'Delete following',
      'Delete following',
    ],
    copyFenMoves: ['Copy fen moves', 'Copy fen moves', 'Copy fen moves', 'Copy fen moves'],
  },
  reveal: {
    title: ['Title', 'Title', 'Title', 'Title'],
  },
  result: {
    repetition: ['重复局面，和棋', '重复局面，和棋', 'Repetition', 'Repetition'],
    moveLimit: ['六十回合未吃子，和棋', '六十回合未吃子，和棋', 'Move limit', 'Move limit'],
  },
  pool: {
    title: ['Title', 'Title', 'Title', 'Title'],
    row: ['暗子 {covered} · 池 {total}', '暗子 {covered} · 池 {total}', 'Row', 'Row'],
  },
  setupError: {
    turn: ['请先选择行棋方', '请先选择行棋方', 'Turn', 'Turn'],
    coveredOnKing: [
      '暗子不能放在将帅格',
      '暗子不能放在将帅格',
      'Covered on king',
      'Covered on king',
    ],
    coveredSquare: [
      '暗子只能摆在己方原位（将帅格外）',
      '暗子只能摆在己方原位（将帅格外）',
      'Covered square',
      'Covered square',
    ],
    kingCount: ['双方各要正好一个将帅', '双方各要正好一个将帅', 'King count', 'King count'],
    kingPlacement: ['将帅必须在九宫内', '将帅必须在九宫内', 'King placement', 'King placement'],
    opponentInCheck: [
      '不能让未行棋方处于被将军状态',
      '不能让未行棋方处于被将军状态',
      'Opponent in check',
      'Opponent in check',
    ],
    poolTooSmall: [
      '暗子池要不少于盘上暗子数',
      '暗子池要不少于盘上暗子数',
      'Pool too small',
      'Pool too small',
    ],
    poolExceedsMaterial: [
      '暗子池超出该兵种总数',
      '暗子池超出该兵种总数',
      'Pool exceeds material',
      'Pool exceeds material',
    ],
    pieceExceedsMaterial: [
      '盘上明子超出该兵种总数',
      '盘上明子超出该兵种总数',
      'Piece exceeds material',
      'Piece exceeds material',
    ],
  },
  import: {
    loaded: ['Loaded', 'Loaded', 'Loaded', 'Loaded'],
    jieqiLoaded: [
      '这是揭棋棋谱，已转到揭棋页打开',
      '这是揭棋棋谱，已转到揭棋页打开',
      'Jieqi loaded',
      'Jieqi loaded',
    ],
    truncated: ['棋谱在非法着处截断', '棋谱在非法着处截断', 'Truncated', 'Truncated'],
    notJieqi: ['这不是揭棋棋谱', '这不是揭棋棋谱', 'Not jieqi', 'Not jieqi'],
    unsupported: ['暂不支持揭棋棋谱', '暂不支持揭棋棋谱', 'Unsupported', 'Unsupported'],
  },
  share: {
    save: ['Save', 'Save', 'Save', 'Save'],
    copyPgn: ['复制棋谱', '复制棋谱', 'Copy pgn', 'Copy pgn'],
  },
  edit: {
    poolHint: [
      '暗子池：每种身份还剩几枚没被揭开',
      '暗子池：每种身份还剩几枚没被揭开',
      'Pool hint',
      'Pool hint',
    ],
  },
  pieces: {
    title: ['Title', 'Title', 'Title', 'Title'],
    red: ['Red', 'Red', 'Red', 'Red'],
    black: ['Black', 'Black', 'Black', 'Black'],
    pool: ['Pool', 'Pool', 'Pool', 'Pool'],
    captures: ['Captures', 'Captures', 'Captures', 'Captures'],
    none: ['None', 'None', 'None', 'None'],
  },
  graph: {
    empty: ['Empty', 'Empty', 'Empty', 'Empty'],
  },
} satisfies MessageRows

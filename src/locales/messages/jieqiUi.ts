/*
 * Holds the texts for Jieqi, the game with covered pieces: starting a game, choosing what a piece
 * turns into, setting up a position, importing, sharing and the results. Each row runs Simplified
 * Chinese, Traditional Chinese, English, Vietnamese. `satisfies` checks the shape of the rows but
 * keeps the exact keys in the type, which an annotation with `MessageRows` would widen. The
 * covered pieces on the board and the pool of identities still hidden are two different numbers,
 * and several groups depend on keeping them apart.
 */
import type { MessageRows } from '@/locales/rows'

/**
 * Only `pool.row` takes arguments: 12 covered pieces and a pool of 14 give "Covered 12 · Pool 14".
 * A pool of 11 would be too few for those 12, which is the case `poolTooSmall` words.
 * `poolExceedsMaterial` is about the pool, `pieceExceedsMaterial` about open pieces on the board,
 * and neither says which kind is meant. The sixty moves of `moveLimit` are part of the text, in
 * Chinese as 六十, so another limit means rewriting the row. `pieces.red` already contains 方: put
 * into the guide's `{side}方`, it would read 红方方.
 */
export const jieqiUi = {
  drawer: {
    jieqi: ['揭棋', '揭棋', 'Jieqi', 'Cờ úp'],
    xiangqi: ['象棋', '象棋', 'Xiangqi', 'Cờ tướng'],
  },
  newGame: {
    random: ['随机暗子', '隨機暗子', 'Random pieces', 'Xáo quân ngẫu nhiên'],
    randomDesc: [
      '由系统洗牌，翻开时随机揭晓',
      '由系統洗牌，翻開時隨機揭曉',
      'The app shuffles; each covered piece is revealed at random',
      'Ứng dụng xáo quân, quân úp được lật ngẫu nhiên',
    ],
    manual: ['手动揭子', '手動揭子', 'Choose each piece', 'Tự chọn quân lật'],
    manualDesc: [
      '每次翻子时自己选身份，适合照着实战摆谱',
      '每次翻子時自己選身分，適合照著實戰擺譜',
      'Pick what each covered piece turns into, to follow a real game',
      'Tự chọn quân khi lật, tiện để ghi lại ván đấu thật',
    ],
  },
  menu: {
    promote: ['设为主线', '設為主線', 'Make main line', 'Đặt làm biến chính'],
    deleteFollowing: [
      '删除后续着法',
      '刪除後續著法',
      'Delete later moves',
      'Xóa các nước phía sau',
    ],
    copyFenMoves: [
      '复制 FEN 和着法',
      '複製 FEN 和著法',
      'Copy FEN and moves',
      'Sao chép FEN và nước đi',
    ],
  },
  reveal: {
    title: [
      '翻开的是什么子？',
      '翻開的是什麼子？',
      'Which piece was revealed?',
      'Quân lật ra là quân gì?',
    ],
  },
  result: {
    repetition: ['重复局面，和棋', '重複局面，和棋', 'Draw by repetition', 'Hòa do lặp lại thế cờ'],
    moveLimit: [
      '六十回合未吃子，和棋',
      '六十回合未吃子，和棋',
      'Draw: 60 moves without a capture',
      'Hòa: 60 nước không ăn quân',
    ],
  },
  pool: {
    title: ['暗子池', '暗子池', 'Covered pieces', 'Quân úp'],
    row: [
      '暗子 {covered} · 池 {total}',
      '暗子 {covered} · 池 {total}',
      'Covered {covered} · Pool {total}',
      'Quân úp {covered} · Còn lại {total}',
    ],
  },
  setupError: {
    turn: [
      '请先选择行棋方',
      '請先選擇走棋方',
      'Choose the side to move first',
      'Hãy chọn bên đi trước',
    ],
    coveredOnKing: [
      '暗子不能放在将帅格',
      '暗子不能放在將帥格',
      'A covered piece can’t stand on a king’s square',
      'Không thể đặt quân úp ở ô Tướng',
    ],
    coveredSquare: [
      '暗子只能摆在己方原位（将帅格外）',
      '暗子只能擺在己方原位（將帥格除外）',
      'Covered pieces can only stand on their own starting squares, except the king’s',
      'Quân úp chỉ được đặt ở vị trí ban đầu của bên mình, trừ ô Tướng',
    ],
    kingCount: [
      '双方各要正好一个将帅',
      '雙方各要正好一個將帥',
      'Each side needs exactly one king',
      'Mỗi bên phải có đúng một Tướng',
    ],
    kingPlacement: [
      '将帅必须在九宫内',
      '將帥必須在九宮內',
      'The kings must be inside the palace',
      'Tướng phải nằm trong cung',
    ],
    opponentInCheck: [
      '不能让未行棋方处于被将军状态',
      '不能讓未輪到走棋的一方處於被將軍狀態',
      'The side not to move can’t be in check',
      'Bên chưa đến lượt không thể đang bị chiếu',
    ],
    poolTooSmall: [
      '暗子池要不少于盘上暗子数',
      '暗子池不能少於盤上暗子數',
      'The pool must hold at least as many pieces as are covered on the board',
      'Số quân còn lại không được ít hơn số quân úp trên bàn',
    ],
    poolExceedsMaterial: [
      '暗子池超出该兵种总数',
      '暗子池超出該兵種總數',
      'The pool holds too many pieces of one kind',
      'Số quân còn lại vượt quá số quân của loại đó',
    ],
    pieceExceedsMaterial: [
      '盘上明子超出该兵种总数',
      '盤上明子超出該兵種總數',
      'Too many open pieces of one kind on the board',
      'Quân ngửa trên bàn vượt quá số quân của loại đó',
    ],
  },
  import: {
    loaded: ['已打开揭棋棋谱', '已開啟揭棋棋譜', 'Jieqi game opened', 'Đã mở ván cờ úp'],
    jieqiLoaded: [
      '这是揭棋棋谱，已转到揭棋页打开',
      '這是揭棋棋譜，已轉到揭棋頁開啟',
      'This is a Jieqi game; opened in the Jieqi screen',
      'Đây là ván cờ úp, đã mở ở màn hình cờ úp',
    ],
    truncated: [
      '棋谱在非法着处截断',
      '棋譜在不合法著法處截斷',
      'The game was cut off at an illegal move',
      'Ván cờ bị cắt ở nước đi không hợp lệ',
    ],
    notJieqi: [
      '这不是揭棋棋谱',
      '這不是揭棋棋譜',
      'This isn’t a Jieqi game',
      'Đây không phải ván cờ úp',
    ],
    unsupported: [
      '暂不支持揭棋棋谱',
      '暫不支援揭棋棋譜',
      'Jieqi games aren’t supported yet',
      'Chưa hỗ trợ ván cờ úp',
    ],
  },
  share: {
    save: ['保存棋谱', '儲存棋譜', 'Save game', 'Lưu ván cờ'],
    copyPgn: ['复制棋谱', '複製棋譜', 'Copy game', 'Sao chép ván cờ'],
  },
  edit: {
    poolHint: [
      '暗子池：每种身份还剩几枚没被揭开',
      '暗子池：每種棋子還剩幾顆沒被揭開',
      'Covered pieces: how many of each kind are still hidden',
      'Quân úp: số quân mỗi loại chưa được lật',
    ],
  },
  pieces: {
    title: ['双方子力', '雙方子力', 'Pieces', 'Lực lượng hai bên'],
    red: ['红方', '紅方', 'Red', 'Đỏ'],
    black: ['黑方', '黑方', 'Black', 'Đen'],
    pool: ['未揭', '未揭', 'Hidden', 'Chưa lật'],
    captures: ['吃子', '吃子', 'Captured', 'Đã ăn'],
    none: ['无', '無', 'None', 'Không có'],
  },
  graph: {
    empty: [
      '分析后显示局势图',
      '分析後顯示局勢圖',
      'Analyze to see the graph',
      'Phân tích để xem biểu đồ',
    ],
  },
} satisfies MessageRows

/*
 * Holds the texts of the main menu, the drawer, the install hint, the guide for newcomers and the
 * explanation of the buttons. The nesting makes up the key: `translate('gui.menu.backToBook', {
 * title })` finds its row under `menu`, and a renamed key has to be renamed wherever it is asked
 * for. The key test notices a key written out in full. Of one put together at run time, such as
 * `gui.tour.items.${name}.desc`, it checks only the fixed part `gui.tour.items`, so a missing item
 * or description there gets past it.
 */
import type { MessageRows } from '@/locales/rows'

/**
 * `side` and `other` take the short names in `guide.red` and `guide.black`. The Chinese texts add
 * 方 themselves: with 红 and 黑, `scoreCp` reads 正数红方好，负数黑方好. Vietnamese names `other` for scores
 * below −200, so both arguments are needed. The bounds of 200 are written out in every text.
 * Titles and folder names go in bare, since the Chinese rows bring the brackets: 回到《{title}》. The
 * `panels` variants describe tabs, swiping and panels side by side, so the one shown must match
 * the layout. Each tour item pairs a `name` with a `desc`, which ends without a full stop, unlike
 * the guide's bodies.
 */
export const menuAndTour = {
  menu: {
    records: ['棋谱库', '棋譜庫', 'Library', 'Thư viện'],
    backToBook: ['回到《{title}》', '回到《{title}》', 'Back to {title}', 'Về {title}'],
    backToList: ['回到棋谱列表', '回到棋譜清單', 'Back to list', 'Về danh sách'],
    backToFolder: ['回到「{name}」', '回到「{name}」', 'Back to {name}', 'Về {name}'],
    profile: ['我的账号', '我的帳號', 'My account', 'Tài khoản của tôi'],
    login: ['登录 / 注册', '登入 / 註冊', 'Sign in / Sign up', 'Đăng nhập / Đăng ký'],
  },
  drawer: {
    appName: ['Qivora', 'Qivora', 'Qivora', 'Qivora'],
    pageTitle: [
      'Qivora · 象棋分析与研习',
      'Qivora · 象棋分析與研習',
      'Qivora · Xiangqi analysis and study',
      'Qivora · Phân tích và nghiên cứu cờ tướng',
    ],
    loginHint: [
      '登录后可以保存棋谱和练习错题',
      '登入後可以儲存棋譜和練習錯題',
      'Save games and practice your mistakes',
      'Lưu ván cờ và luyện lại nước sai',
    ],
    viewProfile: ['查看账号', '查看帳號', 'View account', 'Xem tài khoản'],
    sectionRecords: ['棋谱', '棋譜', 'Games', 'Ván cờ'],
    sectionGame: ['当前棋局', '目前棋局', 'This game', 'Ván này'],
    sectionHelp: ['帮助', '說明', 'Help', 'Trợ giúp'],
    recent: ['最近阅读', '最近閱讀', 'Recently read', 'Đọc gần đây'],
    study: ['错题练习', '錯題練習', 'Practice mistakes', 'Luyện sửa lỗi'],
    import: ['导入棋谱', '匯入棋譜', 'Import game', 'Nhập ván cờ'],
    share: ['保存 / 分享', '儲存 / 分享', 'Save / share', 'Lưu / chia sẻ'],
    tour: ['按钮说明', '按鈕說明', 'What the buttons do', 'Công dụng các nút'],
    firstGuide: ['新手引导', '新手導覽', 'First steps', 'Hướng dẫn nhanh'],
    guide: [
      'Qivora 使用指南',
      'Qivora 使用指南（簡體中文）',
      'Qivora guide (Chinese)',
      'Cẩm nang Qivora (tiếng Trung)',
    ],
    version: ['版本', '版本', 'Version', 'Phiên bản'],
    feedback: ['意见反馈', '意見回饋', 'Feedback', 'Góp ý'],
    update: ['有新版本', '有新版本', 'Update available', 'Có bản cập nhật'],
    notice: ['公告', '公告', 'Notice', 'Thông báo'],
    install: ['添加到主屏幕', '加入主畫面', 'Add to Home Screen', 'Thêm vào Màn hình chính'],
    installGuideIos: [
      '在 Safari 底部点「分享」按钮，选择「添加到主屏幕」，之后就能像 App 一样全屏打开。',
      '在 Safari 底部點「分享」按鈕，選擇「加入主畫面」，之後就能像 App 一樣全螢幕開啟。',
      'Tap the Share button at the bottom of Safari and choose “Add to Home Screen” to open it full screen like an app.',
      'Nhấn nút Chia sẻ ở cuối Safari rồi chọn “Thêm vào MH chính” để mở toàn màn hình như một ứng dụng.',
    ],
  },
  installHint: {
    title: ['安装Qivora', '安裝 Qivora', 'Install Qivora', 'Cài đặt Qivora'],
    description: [
      '在独立窗口打开，下次用起来更方便。',
      '在獨立視窗開啟，下次使用更方便。',
      'Open in its own window for easier access next time.',
      'Mở trong cửa sổ riêng, lần sau dùng tiện hơn.',
    ],
    install: ['安装应用', '安裝 App', 'Install app', 'Cài ứng dụng'],
    later: ['以后再说', '以後再說', 'Not now', 'Để sau'],
  },
  guide: {
    progress: ['{n} / {total}', '{n} / {total}', '{n} / {total}', '{n} / {total}'],
    skip: ['跳过', '略過', 'Skip', 'Bỏ qua'],
    next: ['下一步', '下一步', 'Next', 'Tiếp'],
    red: ['红', '紅', 'Red', 'Đỏ'],
    black: ['黑', '黑', 'Black', 'Đen'],
    scorePending: ['引擎正在计算', '引擎正在計算', 'The engine is thinking', 'Engine đang tính'],
    scorePendingBody: [
      '稍等一下，分数和推荐着法马上出来。',
      '稍等一下，分數和推薦著法馬上出來。',
      'The score and the suggested moves appear in a moment.',
      'Điểm và nước gợi ý sẽ hiện ra ngay.',
    ],
    scoreCp: [
      '这是{side}方视角的分数：正数{side}方好，负数{other}方好。超过 +200 {side}方大优，低于 −200 {side}方大劣。',
      '這是{side}方視角的分數：正數{side}方好，負數{other}方好。超過 +200 {side}方大優，低於 −200 {side}方大劣。',
      "This score is from {side}'s point of view: positive favors {side}, negative favors {other}. Above +200, {side} is clearly better; below −200, {side} is clearly worse.",
      'Điểm này tính theo phía {side}: số dương là {side} ưu, số âm là {other} ưu. Trên +200 là {side} ưu lớn; dưới −200 là {other} ưu lớn.',
    ],
    scoreMateWin: [
      '{side}方 {n} 步内能将死对方。',
      '{side}方 {n} 步內能將死對方。',
      '{side} can force checkmate within {n} moves.',
      '{side} có thể chiếu bí trong {n} nước.',
    ],
    scoreMateLose: [
      '{side}方 {n} 步内会被将死。',
      '{side}方 {n} 步內會被將死。',
      '{side} will be checkmated within {n} moves.',
      '{side} sẽ bị chiếu bí trong {n} nước.',
    ],
    pv: [
      '分数后面的着法，是引擎推荐的后续走法。',
      '分數後面的著法，是引擎推薦的後續走法。',
      'The moves after the score are the line the engine suggests.',
      'Các nước sau điểm số là biến mà engine gợi ý.',
    ],
    pvArrows: [
      '分数后面的着法，是引擎推荐的后续走法；棋盘上的箭头是推荐的下一步。',
      '分數後面的著法，是引擎推薦的後續走法；棋盤上的箭頭是推薦的下一步。',
      'The moves after the score are the line the engine suggests; the arrow on the board is the suggested next move.',
      'Các nước sau điểm số là biến mà engine gợi ý; mũi tên trên bàn cờ là nước nên đi tiếp.',
    ],
    analyze: {
      title: ['让引擎分析局面', '讓引擎分析局面', 'Let the engine analyze', 'Để engine phân tích'],
      body: [
        '点一下亮着的放大镜按钮，引擎就会开始分析。',
        '點一下亮起的放大鏡按鈕，引擎就會開始分析。',
        'Tap the highlighted magnifier button to start the analysis.',
        'Nhấn nút kính lúp đang sáng để bắt đầu phân tích.',
      ],
    },
    panels: {
      title: ['还能看这些', '還能看這些', 'There is more to see', 'Còn nhiều thứ để xem'],
      panels: [
        '点标签可以切换到云库着法、局势图和着法。',
        '點標籤可以切換到雲庫著法、局勢圖和著法。',
        'Use the tabs to switch to ChessDB moves, the evaluation graph and the moves.',
        'Nhấn các tab để xem nước đi ChessDB, biểu đồ đánh giá và nước đi.',
      ],
      panelsSwipe: [
        '左右滑动面板，可以看云库着法、局势图和着法。',
        '左右滑動面板，可以看雲庫著法、局勢圖和著法。',
        'Swipe the panel left or right for ChessDB moves, the evaluation graph and the moves.',
        'Vuốt bảng sang trái hoặc phải để xem nước đi ChessDB, biểu đồ đánh giá và nước đi.',
      ],
      panelsDesktop: [
        '云库着法、局势图和着法都排在旁边，拖动分隔线可以调整大小。',
        '雲庫著法、局勢圖和著法都排在旁邊，拖曳分隔線可以調整大小。',
        'ChessDB moves, the evaluation graph and the moves stand side by side. Drag the dividers to resize them.',
        'Nước đi ChessDB, biểu đồ đánh giá và nước đi nằm cạnh nhau. Kéo đường ngăn để chỉnh cỡ.',
      ],
    },
    entry: {
      title: ['换成你自己的棋局', '換成你自己的棋局', 'Now your own game', 'Giờ đến ván của bạn'],
      body: [
        '可以摆一个局面、拍照识图，或者导入棋谱。',
        '可以擺一個局面、拍照辨識，或者匯入棋譜。',
        'Set up a position, take a photo of a board, or import a game.',
        'Hãy xếp một thế cờ, chụp ảnh bàn cờ hoặc nhập ván cờ.',
      ],
      edit: ['摆棋', '擺棋', 'Set up a position', 'Xếp thế cờ'],
      import: ['导入棋谱', '匯入棋譜', 'Import game', 'Nhập ván cờ'],
      later: ['先自己看看', '先自己看看', 'Later', 'Để sau'],
    },
  },
  tour: {
    guide: ['新手引导', '新手導覽', 'First steps', 'Hướng dẫn nhanh'],
    title: ['按钮说明', '按鈕說明', 'What the buttons do', 'Công dụng các nút'],
    done: ['知道了', '知道了', 'Got it', 'Đã hiểu'],
    items: {
      panelsDesktop: {
        name: ['分析工作区', '分析工作區', 'Analysis workspace', 'Khu phân tích'],
        desc: [
          '引擎、云库、局势图并排显示，拖动分隔线可以调整大小',
          '引擎、雲庫、局勢圖並排顯示，拖曳分隔線可以調整大小',
          'Engine, ChessDB and graph side by side; drag the dividers to resize them',
          'Engine, ChessDB và biểu đồ nằm cạnh nhau; kéo đường ngăn để chỉnh cỡ',
        ],
      },
      moveListDesktop: {
        name: ['着法与详情', '著法與詳情', 'Moves and details', 'Nước đi và chi tiết'],
        desc: [
          '再点一次当前着法，可以看变着和注释；打开开关，棋盘上会显示这一步的其他走法',
          '再點一次目前著法，可以看變著和註解；打開開關，棋盤上會顯示這一步的其他走法',
          'Tap the current move again for its variations and notes; a switch shows its alternatives on the board',
          'Nhấn lại nước hiện tại để xem biến và lời bình; bật công tắc để hiện các nước khác trên bàn cờ',
        ],
      },
      menu: {
        name: ['菜单', '選單', 'Menu', 'Menu'],
        desc: [
          '棋谱库、最近阅读、错题本和设置都在这里',
          '棋譜庫、最近閱讀、錯題本和設定都在這裡',
          'Library, recently read, mistake books and settings are all here',
          'Thư viện, mục đọc gần đây, sổ lỗi và cài đặt đều ở đây',
        ],
      },
      newGame: {
        name: ['新局', '新局', 'New game', 'Ván mới'],
        desc: [
          '清掉当前棋局，回到初始局面',
          '清除目前棋局，回到初始局面',
          'Clear the game and go back to the starting position',
          'Xóa ván hiện tại và về thế cờ ban đầu',
        ],
      },
      playRed: {
        name: ['引擎执红棋', 'AI 執紅', 'Engine plays Red', 'Máy cầm Đỏ'],
        desc: [
          '红方由引擎走，你走黑方',
          '紅方由引擎走，你走黑方',
          'The engine moves for Red, you play Black',
          'Engine đi bên Đỏ, bạn đi bên Đen',
        ],
      },
      playBlack: {
        name: ['引擎执黑棋', 'AI 執黑', 'Engine plays Black', 'Máy cầm Đen'],
        desc: [
          '黑方由引擎走，你走红方',
          '黑方由引擎走，你走紅方',
          'The engine moves for Black, you play Red',
          'Engine đi bên Đen, bạn đi bên Đỏ',
        ],
      },
      analyze: {
        name: ['分析', '分析', 'Analyze', 'Phân tích'],
        desc: [
          '引擎持续分析当前局面，给出分数和推荐着法',
          '引擎持續分析目前局面，提供分數和推薦著法',
          'The engine keeps evaluating the position and suggests moves',
          'Engine liên tục đánh giá thế cờ và gợi ý nước đi',
        ],
      },
      goInstant: {
        name: ['立即出招', '立即走棋', 'Move now', 'Đi ngay'],
        desc: [
          '不等了，直接走引擎目前认为最好的一步',
          '不等了，直接走引擎目前認為最好的一步',
          "Play the engine's current best move at once",
          'Đi luôn nước tốt nhất hiện tại của engine',
        ],
      },
      banMove: {
        name: ['变招', '變著', 'Other move', 'Nước khác'],
        desc: [
          '排除当前最佳着法，让引擎另想一步；和 AI 下棋时，AI 刚走的一步也能收回换一步',
          '排除目前最佳著法，讓引擎另想一步；和 AI 下棋時，AI 剛走的一步也能收回換一步',
          'Exclude the current best move and let the engine find another; when playing the AI, it can also take back its last move and play a different one',
          'Loại nước tốt nhất hiện tại để engine tìm nước khác; khi đấu với máy, máy cũng có thể thu lại nước vừa đi để đi nước khác',
        ],
      },
      flip: {
        name: ['翻转', '翻轉', 'Flip', 'Lật'],
        desc: [
          '旋转棋盘，或左右翻转',
          '旋轉棋盤，或左右翻轉',
          'Rotate the board or mirror it left to right',
          'Xoay bàn cờ hoặc lật ngang',
        ],
      },
      import: {
        name: ['导入', '匯入', 'Import', 'Nhập'],
        desc: [
          '粘贴棋谱文字、打开文件，或识别棋盘照片',
          '貼上棋譜文字、開啟檔案，或辨識棋盤照片',
          'Paste moves, open a file or recognize a board photo',
          'Dán nước đi, mở tệp hoặc nhận diện ảnh bàn cờ',
        ],
      },
      cloud: {
        name: ['保存 / 分享', '儲存 / 分享', 'Save / share', 'Lưu / chia sẻ'],
        desc: [
          '保存到你的棋谱库，或分享、导出本局。右上角有橙点，说明还有修改没保存',
          '儲存到你的棋譜庫，或分享、匯出本局。右上角有橘點，表示還有修改沒儲存',
          'Save to your library, or share and export this game. An orange dot in the corner means there are unsaved changes',
          'Lưu vào thư viện của bạn, hoặc chia sẻ và xuất ván này. Chấm cam ở góc nghĩa là còn thay đổi chưa lưu',
        ],
      },
      edit: {
        name: ['编辑局面', '擺棋', 'Set up position', 'Xếp cờ'],
        desc: [
          '自由摆放棋子，搭出想看的局面',
          '自由擺放棋子，排出想看的局面',
          'Place the pieces any way you like',
          'Tự do đặt quân để có thế cờ bạn muốn',
        ],
      },
      navStep: {
        name: ['上一步 / 下一步', '上一步 / 下一步', 'Previous / Next', 'Trước / Sau'],
        desc: [
          '沿着当前变化前进或后退一步',
          '沿著目前變化前進或後退一步',
          'Step one move back or forward along the current line',
          'Lùi hoặc tiến một nước theo biến hiện tại',
        ],
      },
      navJump: {
        name: ['开头 / 末尾', '開頭 / 末尾', 'Start / End', 'Đầu / Cuối'],
        desc: [
          '跳到上一个或下一个有变着的局面，没有就到开头或末尾',
          '跳到上一個或下一個有變著的局面，沒有就到開頭或末尾',
          'Jump to the previous or next position with a variation, or to the start or end',
          'Nhảy đến thế cờ trước hoặc sau có biến, hoặc về đầu hay cuối ván',
        ],
      },
      panels: {
        name: [
          '左侧分析面板',
          '左側分析面板',
          'Analysis panel on the left',
          'Bảng phân tích bên trái',
        ],
        desc: [
          '引擎、云库、局势图和着法都在这里，点标签切换',
          '引擎、雲庫、局勢圖和著法都在這裡，點標籤切換',
          'Engine, ChessDB, graph and moves; use the tabs to switch',
          'Engine, ChessDB, biểu đồ và nước đi đều ở đây; nhấn tab để chuyển',
        ],
      },
      moveList: {
        name: ['着法列表', '著法清單', 'Move list', 'Danh sách nước đi'],
        desc: [
          '再点一次当前着法，可以看变着和注释',
          '再點一次目前著法，可以看變著和註解',
          'Tap the current move again for its variations and notes',
          'Nhấn lại nước hiện tại để xem biến và lời bình',
        ],
      },
      panelsSideCompact: {
        name: ['右侧面板', '右側面板', 'Side panels', 'Bảng bên cạnh'],
        desc: [
          '引擎、云库、局势图和着法都在这里，点标签切换',
          '引擎、雲庫、局勢圖和著法都在這裡，點標籤切換',
          'Engine, ChessDB, graph and moves; use the tabs to switch',
          'Engine, ChessDB, biểu đồ và nước đi đều ở đây; nhấn tab để chuyển',
        ],
      },
      panelsSide: {
        name: ['右侧分析区', '右側分析區', 'Analysis on the right', 'Phân tích ở bên phải'],
        desc: [
          '引擎、云库和局势图都在这里，往下是着法',
          '引擎、雲庫和局勢圖都在這裡，往下是著法',
          'Engine, ChessDB and graph, with the moves below',
          'Engine, ChessDB và biểu đồ, bên dưới là nước đi',
        ],
      },
    },
  },
} satisfies MessageRows

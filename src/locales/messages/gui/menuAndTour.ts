import type { MessageRows } from '@/locales/rows'

export const menuAndTour = {
  menu: {
    records: ['棋谱库', '棋谱库', 'Library', 'Library'],
    backToBook: ['回到《{title}》', '回到《{title}》', 'Back to {title}', 'Back to {title}'],
    backToList: ['回到棋谱列表', '回到棋谱列表', 'Back to list', 'Back to list'],
    backToFolder: ['回到「{name}」', '回到「{name}」', 'Back to {name}', 'Back to {name}'],
    profile: ['Profile', 'Profile', 'Profile', 'Profile'],
    login: ['Login', 'Login', 'Login', 'Login'],
  },
  drawer: {
    appName: ['Qivora', 'Qivora', 'Qivora', 'Qivora'],
    loginHint: ['Login hint', 'Login hint', 'Login hint', 'Login hint'],
    viewProfile: ['View profile', 'View profile', 'View profile', 'View profile'],
    sectionRecords: ['Section records', 'Section records', 'Section records', 'Section records'],
    sectionGame: ['Section game', 'Section game', 'Section game', 'Section game'],
    sectionHelp: ['Section help', 'Section help', 'Section help', 'Section help'],
    recent: ['Recent', 'Recent', 'Recent', 'Recent'],
    study: ['Study', 'Study', 'Study', 'Study'],
    import: ['Import', 'Import', 'Import', 'Import'],
    share: ['Share', 'Share', 'Share', 'Share'],
    tour: ['Tour', 'Tour', 'Tour', 'Tour'],
    firstGuide: ['First guide', 'First guide', 'First guide', 'First guide'],
    guide: [
      'Qivora 使用指南',
      'Qivora 使用指南',
      'Qivora guide (Chinese)',
      'Qivora guide (Chinese)',
    ],
    version: ['Version', 'Version', 'Version', 'Version'],
    feedback: ['Feedback', 'Feedback', 'Feedback', 'Feedback'],
    update: ['Update', 'Update', 'Update', 'Update'],
    notice: ['Notice', 'Notice', 'Notice', 'Notice'],
    install: [
      'Add to Home Screen',
      'Add to Home Screen',
      'Add to Home Screen',
      'Add to Home Screen',
    ],
    installGuideIos: [
      '在 Safari 底部点「分享」按钮，选择「添加到主屏幕」，之后就能像 App 一样全屏打开。',
      '在 Safari 底部点「分享」按钮，选择「添加到主屏幕」，之后就能像 App 一样全屏打开。',
      'Tap the Share button at the bottom of Safari and choose “Add to Home Screen” to open it full screen like an app.',
      'Tap the Share button at the bottom of Safari and choose “Add to Home Screen” to open it full screen like an app.',
    ],
  },
  installHint: {
    title: ['安装Qivora', '安装Qivora', 'Install Qivora', 'Install Qivora'],
    description: [
      'Open in its own window for easier access next time.',
      'Open in its own window for easier access next time.',
      'Open in its own window for easier access next time.',
      'Open in its own window for easier access next time.',
    ],
    install: ['Install app', 'Install app', 'Install app', 'Install app'],
    later: ['Not now', 'Not now', 'Not now', 'Not now'],
  },
  guide: {
    progress: ['{n} / {total}', '{n} / {total}', '{n} / {total}', '{n} / {total}'],
    skip: ['Skip', 'Skip', 'Skip', 'Skip'],
    next: ['Next', 'Next', 'Next', 'Next'],
    red: ['红', '红', 'Red', 'Red'],
    black: ['黑', '黑', 'Black', 'Black'],
    scorePending: ['Score pending', 'Score pending', 'Score pending', 'Score pending'],
    scorePendingBody: [
      'Score pending body',
      'Score pending body',
      'Score pending body',
      'Score pending body',
    ],
    scoreCp: [
      '这是{side}方视角的分数：正数{side}方好，负数{other}方好。超过 +200 {side}方大优，低于 −200 {side}方大劣。',
      '这是{side}方视角的分数：正数{side}方好，负数{other}方好。超过 +200 {side}方大优，低于 −200 {side}方大劣。',
      "This score is from {side}'s point of view: positive favors {side}, negative favors {other}. Above +200, {side} is clearly better; below −200, {side} is clearly worse.",
      "This score is from {side}'s point of view: positive favors {side}, negative favors {other}. Above +200, {side} is clearly better; below −200, {side} is clearly worse.",
    ],
    scoreMateWin: [
      '{side}方 {n} 步内能将死对方。',
      '{side}方 {n} 步内能将死对方。',
      '{side} can force checkmate within {n} moves.',
      '{side} can force checkmate within {n} moves.',
    ],
    scoreMateLose: [
      '{side}方 {n} 步内会被将死。',
      '{side}方 {n} 步内会被将死。',
      '{side} will be checkmated within {n} moves.',
      '{side} will be checkmated within {n} moves.',
    ],
    pv: ['Pv', 'Pv', 'Pv', 'Pv'],
    pvArrows: ['Pv arrows', 'Pv arrows', 'Pv arrows', 'Pv arrows'],
    analyze: {
      title: ['Title', 'Title', 'Title', 'Title'],
      body: ['Body', 'Body', 'Body', 'Body'],
    },
    panels: {
      title: ['Title', 'Title', 'Title', 'Title'],
      panels: ['Panels', 'Panels', 'Panels', 'Panels'],
      panelsSwipe: ['Panels swipe', 'Panels swipe', 'Panels swipe', 'Panels swipe'],
      panelsDesktop: ['Panels desktop', 'Panels desktop', 'Panels desktop', 'Panels desktop'],
    },
    entry: {
      title: ['Title', 'Title', 'Title', 'Title'],
      body: ['Body', 'Body', 'Body', 'Body'],
      edit: ['Edit', 'Edit', 'Edit', 'Edit'],
      import: ['Import', 'Import', 'Import', 'Import'],
      later: ['Later', 'Later', 'Later', 'Later'],
    },
  },
  tour: {
    guide: ['Guide', 'Guide', 'Guide', 'Guide'],
    title: ['Title', 'Title', 'Title', 'Title'],
    done: ['Done', 'Done', 'Done', 'Done'],
    items: {
      panelsDesktop: {
        name: ['分析工作区', '分析工作区', 'Analysis workspace', 'Analysis workspace'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      moveListDesktop: {
        name: ['着法与详情', '着法与详情', 'Moves and details', 'Moves and details'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      menu: {
        name: ['菜单', '菜单', 'Menu', 'Menu'],
        desc: [
          'Library, recently read, mistake books and settings are all here',
          'Library, recently read, mistake books and settings are all here',
          'Library, recently read, mistake books and settings are all here',
          'Library, recently read, mistake books and settings are all here',
        ],
      },
      newGame: {
        name: ['新局', '新局', 'New game', 'New game'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      playRed: {
        name: ['引擎执红棋', '引擎执红棋', 'Engine plays Red', 'Engine plays Red'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      playBlack: {
        name: ['引擎执黑棋', '引擎执黑棋', 'Engine plays Black', 'Engine plays Black'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      analyze: {
        name: ['分析', '分析', 'Analyze', 'Analyze'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      goInstant: {
        name: ['立即出招', '立即出招', 'Move now', 'Move now'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      banMove: {
        name: ['变招', '变招', 'Other move', 'Other move'],
        desc: [
          '排除当前最佳着法，让引擎另想一步；和 AI 下棋时，AI 刚走的一步也能收回换一步',
          '排除当前最佳着法，让引擎另想一步；和 AI 下棋时，AI 刚走的一步也能收回换一步',
          'Exclude the current best move and let the engine find another; when playing the AI, it can also take back its last move and play a different one',
          'Exclude the current best move and let the engine find another; when playing the AI, it can also take back its last move and play a different one',
        ],
      },
      flip: {
        name: ['翻转', '翻转', 'Flip', 'Flip'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      import: {
        name: ['导入', '导入', 'Import', 'Import'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      cloud: {
        name: ['保存 / 分享', '保存 / 分享', 'Save / share', 'Save / share'],
        desc: [
          '保存到你的棋谱库，或分享、导出本局。右上角有橙点，说明还有修改没保存',
          '保存到你的棋谱库，或分享、导出本局。右上角有橙点，说明还有修改没保存',
          'Save to your library, or share and export this game. An orange dot in the corner means there are unsaved changes',
          'Save to your library, or share and export this game. An orange dot in the corner means there are unsaved changes',
        ],
      },
      edit: {
        name: ['编辑局面', '编辑局面', 'Set up position', 'Set up position'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      navStep: {
        name: ['上一步 / 下一步', '上一步 / 下一步', 'Previous / Next', 'Previous / Next'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      navJump: {
        name: ['开头 / 末尾', '开头 / 末尾', 'Start / End', 'Start / End'],
        desc: [
          '跳到上一个或下一个有变着的局面，没有就到开头或末尾',
          '跳到上一个或下一个有变着的局面，没有就到开头或末尾',
          'Jump to the previous or next position with a variation, or to the start or end',
          'Jump to the previous or next position with a variation, or to the start or end',
        ],
      },
      panels: {
        name: [
          '左侧分析面板',
          '左侧分析面板',
          'Analysis panel on the left',
          'Analysis panel on the left',
        ],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      moveList: {
        name: ['着法列表', '着法列表', 'Move list', 'Move list'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      panelsSideCompact: {
        name: ['右侧面板', '右侧面板', 'Side panels', 'Side panels'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
      panelsSide: {
        name: ['右侧分析区', '右侧分析区', 'Analysis on the right', 'Analysis on the right'],
        desc: ['Desc', 'Desc', 'Desc', 'Desc'],
      },
    },
  },
} satisfies MessageRows

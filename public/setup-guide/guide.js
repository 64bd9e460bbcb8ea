// @ts-check

/**
 * The setup guide of the assistant app, in the app's own web view: it shows the screen that fits the
 * state that the app reports, and hands every wish of the user back to the app. The app carries the
 * three files of this folder, so there is nothing to build and nothing comes from the network.
 */
;(() => {
  /**
   * @typedef {{
   *   connection: string, api: number, device: string, installed: boolean, ready: boolean,
   *   enabled: boolean, shizukuStatus: string
   * }} GuideState
   * @typedef {Partial<GuideState> & { returnedFrom?: string, route?: string }} GuideUpdate
   * @typedef {{
   *   ready(): void, progress(route: string): void, action(name: string): void
   * }} SetupBridge
   * @typedef {'primary' | 'secondary' | 'text-button'} Look
   */

  /** @type {GuideState} */
  let state = {
    connection: 'checking',
    api: 0,
    device: '',
    installed: false,
    ready: false,
    enabled: false,
    shizukuStatus: '',
  }
  let route = 'start'
  let started = false

  // ---- Pictures: simplified system pages, with the entry to press marked.

  const BLUE = '#2563eb'
  const PALE = '#eaf2ff'
  const GREEN = '#12836b'
  const DARK = '#16191b'
  const MUTED = '#5b6368'
  const GREY = '#b4bbbf'
  const BLUE_EDGE = ` stroke="${BLUE}" stroke-width="1.5"`
  const MOST_LETTERS_IN_FULL_SIZE = 15

  /** @type {(x: number, y: number, size: number, fill: string, words: string, more?: string) => string} */
  const text = (x, y, size, fill, words, more = '') =>
    `<text x="${x}" y="${y}" font-size="${size}" fill="${fill}"${more}>${words}</text>`

  /** @type {(words: string) => string} */
  const screenTitle = (words) => text(42, 44, 13, DARK, `‹　${words}`, ' font-weight="600"')

  /** @type {(x: number, y: number, width: number, height: number, radius: number, edge?: string) => string} */
  const paleBox = (x, y, width, height, radius, edge = '') =>
    `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${PALE}"${edge}/>`

  /** @type {(y: number, label: string, second?: string) => string} */
  const listRow = (y, label, second) => drawRow(y, label, false, second)

  /** @type {(y: number, label: string, second?: string) => string} */
  const markedRow = (y, label, second) => drawRow(y, label, true, second)

  /** @type {(y: number, label: string, isMarked: boolean, second?: string) => string} */
  function drawRow(y, label, isMarked, second) {
    const height = second ? 44 : 34
    const size = label.length > MOST_LETTERS_IN_FULL_SIZE ? 11 : 13
    const ground = isMarked
      ? paleBox(35, y, 250, height, 7, BLUE_EDGE)
      : `<rect x="35" y="${y}" width="250" height="${height}" rx="7" fill="#fff"/>`
    return (
      ground +
      text(47, y + 22, size, isMarked ? BLUE : DARK, label) +
      (second ? text(47, y + 36, 9, MUTED, second) : '') +
      text(269, y + 22, 16, '#8b9499', '›')
    )
  }

  /** @type {(x: number, y: number, number: number) => string} */
  const mark = (x, y, number) =>
    `<circle cx="${x}" cy="${y}" r="12" fill="${BLUE}"/>` +
    text(x, y + 4.3, 12, '#fff', String(number), ' font-weight="700" text-anchor="middle"')

  /** @type {(y: number, label: string) => string} */
  const switchedOnRow = (y, label) =>
    text(45, y + 19, 12, DARK, label) +
    `<rect x="237" y="${y}" width="39" height="22" rx="11" fill="${BLUE}"/>` +
    `<circle cx="265" cy="${y + 11}" r="8" fill="#fff"/>`

  /** @type {(middle: string, number: number) => string} */
  const appInfoPage = (middle, number) =>
    screenTitle('应用信息') +
    `<circle cx="278" cy="38" r="17" fill="none" stroke="${BLUE}" stroke-width="2"/>` +
    text(278, 46, 23, BLUE, '⋮', ' text-anchor="middle"') +
    `<rect x="45" y="72" width="35" height="35" rx="10" fill="${BLUE}"/>` +
    text(92, 86, 14, DARK, 'Tandrel') +
    text(92, 105, 10, MUTED, '确认是本应用') +
    middle +
    `<path d="M250 167C250 120 278 118 278 68" fill="none" stroke="${BLUE}" stroke-width="2" stroke-linecap="round" marker-end="url(#arrow)"/>` +
    text(52, 182, 11, MUTED, '点右上角“更多”菜单') +
    mark(299, 35, number)

  /** @type {(dot: string, words: string) => string} */
  const shizukuPage = (dot, words) =>
    screenTitle('Shizuku') +
    paleBox(42, 64, 236, 48, 10) +
    `<circle cx="60" cy="88" r="5" fill="${dot}"/>` +
    text(74, 93, 13, DARK, words) +
    markedRow(128, '通过无线调试启动') +
    text(50, 188, 12, BLUE, '配对　　　　启动')

  const PICTURES = {
    settings: {
      label: '无障碍页面：已下载的应用入口高亮',
      drawing:
        screenTitle('无障碍') +
        listRow(64, '显示大小与文字') +
        markedRow(103, '已下载的应用', '也可能叫“已安装的服务”') +
        listRow(152, '无障碍快捷方式') +
        mark(284, 111, 1),
    },
    'service-list': {
      label: '服务列表：Tandrel辅助高亮',
      drawing:
        screenTitle('已下载的应用') +
        markedRow(66, 'Tandrel辅助', '进入这一项，开启本应用服务') +
        listRow(124, '其他应用服务') +
        mark(283, 73, 2),
    },
    toggle: {
      label: '本应用服务开关和系统确认说明',
      drawing:
        screenTitle('Tandrel辅助') +
        paleBox(35, 63, 250, 58, 8, BLUE_EDGE) +
        switchedOnRow(81, '使用服务') +
        text(44, 148, 11, MUTED, '阅读系统提示后，由你确认开启') +
        text(44, 171, 11, MUTED, '返回本应用，检查实际连接') +
        mark(285, 82, 3),
    },
    'app-info': {
      label: 'Tandrel应用信息页：右上角更多菜单标记',
      drawing: appInfoPage(listRow(127, '通知　权限　电池'), 1),
    },
    'restricted-menu': {
      label: '更多菜单中的允许受限制的设置选项',
      drawing: appInfoPage(
        `<rect x="111" y="55" width="173" height="47" rx="8" fill="#fff" stroke="${BLUE}" stroke-width="2"/>` +
          text(123, 83, 12, BLUE, '允许受限制的设置'),
        2,
      ),
    },
    wireless: {
      label: '开发者选项中的无线调试入口',
      drawing:
        screenTitle('开发者选项') +
        listRow(65, '调试') +
        markedRow(105, '无线调试', '先连接 Wi-Fi，再按系统提示开启') +
        listRow(154, '其他开发者选项') +
        mark(284, 112, 2),
    },
    pairing: {
      label: '无线调试配对码入口和Shizuku配对通知',
      drawing:
        screenTitle('无线调试') +
        markedRow(62, '使用配对码配对设备') +
        paleBox(40, 108, 240, 80, 12) +
        text(54, 132, 12, DARK, 'Shizuku 配对通知') +
        text(54, 155, 11, MUTED, '输入上方系统窗口显示的配对码') +
        text(54, 177, 12, BLUE, '完成配对后，回 Shizuku 点“启动”'),
    },
    shizuku: {
      label: 'Shizuku安装启动示意',
      drawing: shizukuPage(GREY, '先安装，再启动服务'),
    },
    'shizuku-ready': {
      label: 'Shizuku服务已运行示意',
      drawing: shizukuPage(GREEN, '服务已运行'),
    },
  }

  /** @param {keyof typeof PICTURES} name */
  function art(name) {
    const { label, drawing } = PICTURES[name]
    return `<svg viewBox="0 0 320 224" role="img" aria-label="${label}"><defs><marker id="arrow" viewBox="0 0 10 10" refX="8" refY="5" markerWidth="5" markerHeight="5" orient="auto"><path d="M2 1L8 5L2 9" fill="none" stroke="${BLUE}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/></marker></defs><rect x="22" y="16" width="276" height="188" rx="16" fill="#fff" stroke="#d3d8db"/>${drawing}</svg>`
  }

  // ---- What screens are made of.

  /** @type {(words: string) => string} */
  const paragraph = (words) => `<p>${words}</p>`

  /** @type {(words: string) => string} */
  const note = (words) => `<p class="note">${words}</p>`

  /**
   * An action is a name that the app knows, or "nav:" and a route.
   * @type {(label: string, action: string, look?: Look, isDisabled?: boolean) => string}
   */
  const button = (label, action, look = 'secondary', isDisabled = false) =>
    `<button type="button" class="${look}" data-action="${action}"${isDisabled ? ' disabled' : ''}>${label}</button>`

  /** @type {(label: string, title: string, lead: string) => string} */
  const pageHead = (label, title, lead) =>
    `<header><p class="label">${label}</p><h1 id="page-title" tabindex="-1">${title}</h1><p class="lead">${lead}</p></header>`

  /** @type {(title: string, ...body: string[]) => string} */
  const card = (title, ...body) =>
    `<section class="card"><h2>${title}</h2>${body.join('')}</section>`

  /** @type {(...items: string[]) => string} */
  const instructions = (...items) =>
    `<ol class="instructions">${items.map((item) => `<li>${item}</li>`).join('')}</ol>`

  /** @type {(name: keyof typeof PICTURES, caption: string) => string} */
  const figure = (name, caption) =>
    `<figure>${art(name)}<figcaption>操作示意图 · ${caption}。系统界面与文字可能因手机而异。</figcaption></figure>`

  const SERVICE_NAME = '<p class="service">Tandrel辅助</p>'

  /** @type {(flow: string, labels: string[], current: number) => string} */
  function stepBar(flow, labels, current) {
    const steps = labels.map((label, step) => {
      const here = step === current ? ' aria-current="step"' : ''
      return `<li><button type="button" data-action="nav:${flow}/${step}"${here}><b>${step + 1}</b>${label}</button></li>`
    })
    return `<ol class="steps" aria-label="操作步骤">${steps.join('')}</ol>`
  }

  const CHECKING = { title: '正在读取服务状态', detail: '只检查本应用，不更改系统设置。' }
  const CONNECTIONS = new Map([
    [
      'connected',
      {
        title: '辅助服务已连接',
        detail: '可以返回首页启动辅助；连接恢复不会自动开始游戏操作。',
      },
    ],
    [
      'disconnected',
      {
        title: '系统开关已开，服务尚未连接',
        detail: '需要恢复实际连接，不能只看系统开关是否亮着。',
      },
    ],
    ['disabled', { title: '辅助服务尚未开启', detail: '先按图开启，再返回这里检查。' }],
    ['checking', CHECKING],
  ])

  function statusBox() {
    const known = CONNECTIONS.get(state.connection)
    const { title, detail } = known || CHECKING
    const look = known ? state.connection : 'checking'
    return `<div class="status ${look}" role="status"><i></i><p><strong id="connection-title">${title}</strong><span id="connection-detail">${detail}</span></p></div>`
  }

  /** @type {(label: string, target: string) => string} */
  const problemRow = (label, target) =>
    `<li><button type="button" data-action="nav:${target}">${label}<i></i></button></li>`

  const PROBLEMS = card(
    '遇到问题，直接选',
    '<ul class="problems">',
    problemRow('开关灰色，或提示“受限设置”', 'restricted/0'),
    problemRow('找不到本应用、菜单或服务入口', 'missing'),
    problemRow('开关已经打开，仍然无法使用', 'reconnect'),
    '</ul>',
  )

  // ---- The screens.

  function startScreen() {
    return (
      pageHead(
        '首次使用',
        '先把辅助服务开起来',
        '选择一种方式即可。每张图都标出要找的位置，完成后回来检查连接。',
      ) +
      statusBox() +
      nextStep() +
      card(
        '手动开启无障碍',
        '<p class="tag">初次使用可从这里开始</p>',
        paragraph('在手机设置里开启本应用服务，无需先安装 Shizuku。'),
        button('跟着图文手动开启', 'nav:manual/0', 'primary'),
      ) +
      card(
        '需要自动恢复时，再配置 Shizuku',
        paragraph(
          '配置完成后，在 Shizuku 运行期间恢复本应用的连接。手机重启后，通常需要重新启动 Shizuku。',
        ),
        button('查看 Shizuku 配置步骤', 'nav:shizuku/0'),
      ) +
      PROBLEMS +
      `<p class="foot">${escapeText(state.device)} · 所有图文均可离线查看</p>`
    )
  }

  function nextStep() {
    if (state.connection === 'connected') return button('返回首页，启动辅助', 'home', 'primary')
    return state.connection === 'disconnected'
      ? button('先恢复辅助服务连接', 'nav:reconnect', 'primary')
      : ''
  }

  const MANUAL_STEPS = [
    () => ({
      title: '打开系统无障碍设置',
      content: [
        figure('settings', '先找到“无障碍”或“辅助功能”入口'),
        instructions(
          '下面的按钮会打开手机系统设置。',
          '页面中可能需要继续进入“已下载的应用”“已安装的服务”或“已安装的应用”。',
          '要开启的是本应用的服务，名称如下。',
        ),
        SERVICE_NAME,
        button('下一张：找到本应用', 'nav:manual/1', 'primary'),
        button('现在打开无障碍设置', 'accessibility'),
      ],
    }),
    () => ({
      title: '找到“Tandrel辅助”',
      content: [
        figure('service-list', '在已下载的应用或服务列表中选择本应用'),
        paragraph('进入应用或服务列表，点击下面这个完整名称。不要选成游戏、浏览器或其他服务。'),
        SERVICE_NAME,
        paragraph(
          '如果第一屏没有看到，向下滑动查找；也可以回到系统设置搜索“无障碍”，再进入应用服务列表。',
        ),
        button('下一张：开启服务', 'nav:manual/2', 'primary'),
        button('打开无障碍设置', 'accessibility'),
        button('列表里找不到本应用', 'nav:missing'),
      ],
    }),
    () => ({
      title: '开启服务，按系统提示确认',
      content: [
        figure('toggle', '打开本应用的使用服务开关，再阅读系统弹出的确认说明'),
        instructions(
          '打开“使用服务”“使用Tandrel辅助”或同类开关。',
          '阅读系统说明后，由你确认开启。若要求锁屏验证、勾选或倒计时，按系统提示完成。',
          '通过系统返回键或最近任务，回到本应用检查连接。',
        ),
        note('若开关是灰色，或弹出“受限设置／出于安全考虑”，先看下方的受限设置教程。'),
        button('看完了，去系统开启', 'accessibility', 'primary'),
        button('开关灰色／提示受限', 'nav:restricted/0'),
        button('已经操作，检查连接', 'nav:check'),
      ],
    }),
  ]

  /** @param {number} step */
  function manualScreen(step) {
    if (step === MANUAL_STEPS.length) return checkScreen()
    const { title, content } = MANUAL_STEPS[step]()
    return (
      pageHead('手动开启', title, '系统权限需要你在系统页面亲自确认。') +
      stepBar('manual', ['打开设置', '找到服务', '开启开关', '返回检查'], step) +
      card('按图操作', ...content) +
      button('返回方式选择', 'nav:start', 'text-button')
    )
  }

  const RESTRICTED_STEPS = [
    () => ({
      title: '先进入本应用的应用信息',
      content: [
        figure('app-info', '确认页面是“Tandrel”，注意右上角的更多菜单'),
        paragraph(
          'Android 13 及以上的部分系统会限制通过 APK 安装的应用。看到“受限设置”时，先回到本应用，再打开本应用信息页。',
        ),
        paragraph('点击下方按钮可以直达；手动进入时，可长按桌面“Tandrel”图标，点“应用信息”或 ⓘ。'),
        button('打开“Tandrel”应用信息', 'app_info', 'primary'),
        button('下一张：找到允许选项', 'nav:restricted/1'),
        note('应显示“Tandrel”，不要打开 Shizuku、微信或象棋游戏的应用信息。'),
      ],
    }),
    () => ({
      title: '点右上角 ⋮，允许受限设置',
      content: [
        figure('restricted-menu', '点右上角 ⋮，再选“允许受限制的设置”'),
        instructions(
          '在“Tandrel”的应用信息页，点右上角 ⋮ 或“更多”。',
          '查找“允许受限制的设置”或“允许受限设置”。',
          '确认你信任本应用后，按系统提示进行锁屏验证或授权。',
        ),
        note('“允许来自此来源”只管安装 APK，不是这里要找的受限设置选项。'),
        button('打开应用信息，按图操作', 'app_info', 'primary'),
        button('已允许，继续下一步', 'nav:restricted/2'),
        button('没有 ⋮ 或没有这个选项', 'nav:missing'),
      ],
    }),
    () => ({
      title: '再去开启无障碍服务',
      content: [
        figure('toggle', '允许受限设置后，仍需手动打开本应用的无障碍开关'),
        paragraph('允许受限设置只是解除限制，<strong>并不代表无障碍服务已经开启</strong>。'),
        SERVICE_NAME,
        instructions(
          '重新打开系统无障碍设置。',
          '进入已下载的应用／已安装的服务，选“Tandrel辅助”。',
          '打开服务开关并确认，再返回本应用检查。',
        ),
        button('继续去开启无障碍', 'accessibility', 'primary'),
        button('我已返回，检查实际连接', 'nav:check'),
      ],
    }),
  ]

  /** @param {number} step */
  function restrictedScreen(step) {
    const { title, content } = RESTRICTED_STEPS[step]()
    return (
      pageHead('开关灰色／受限设置', title, '先允许受限设置，再开启服务，最后回来确认连接。') +
      stepBar('restricted', ['应用信息', '允许受限', '开启服务'], step) +
      card('按图解除限制', ...content) +
      button('查看 Android 官方说明', 'android_help', 'text-button') +
      button('返回方式选择', 'nav:start', 'text-button')
    )
  }

  function checkScreen() {
    if (state.connection === 'connected') {
      return (
        pageHead(
          '连接检查',
          '已经准备好了',
          '检测的是本应用与系统的实际连接，不是手动勾选“已完成”。',
        ) +
        statusBox() +
        card(
          '辅助服务已连接',
          '<p class="done" aria-hidden="true">✓</p>',
          '<ul class="facts"><li>系统已开启本应用服务。</li><li>本应用已收到连接，可以显示控制条。</li></ul>',
          button('返回首页，选择游戏', 'home', 'primary'),
          button('可选：配置 Shizuku 自动恢复', 'nav:shizuku/0'),
        )
      )
    }
    if (state.connection === 'disconnected') {
      return (
        pageHead(
          '连接检查',
          '开关已开，还需要恢复连接',
          '当前不是“权限没开”，而是服务连接尚未建立。',
        ) +
        statusBox() +
        card(
          '按当前情况继续',
          paragraph('先恢复连接，顶部变成“辅助服务已连接”后，再开始辅助。'),
          button('查看连接恢复步骤', 'nav:reconnect', 'primary'),
          button('重新检查连接', 'check'),
        ) +
        PROBLEMS
      )
    }
    return (
      pageHead(
        '连接检查',
        '服务还没有开启',
        '返回应用不等于已经开启。按下面实际遇到的情况继续即可。',
      ) +
      statusBox() +
      card(
        '继续完成系统操作',
        button('返回无障碍设置继续开启', 'accessibility', 'primary'),
        button('开关灰色／系统提示受限', 'nav:restricted/0'),
        button('找不到服务或更多菜单', 'nav:missing'),
      ) +
      button('重新检查连接', 'check', 'text-button')
    )
  }

  /** @type {(question: string, ...answer: string[]) => string} */
  const helpItem = (question, ...answer) =>
    `<details><summary>${question}</summary>${answer.join('')}</details>`

  function missingScreen() {
    return (
      pageHead(
        '找不到入口',
        '按你看到的情况处理',
        '手机系统菜单可能不同，先确认打开的是本应用的页面。',
      ) +
      card(
        '常见情况',
        helpItem(
          '无障碍列表里找不到本应用',
          paragraph(
            '先进入“已下载的应用”“已安装的应用”或“已安装的服务”，再查找“Tandrel辅助”。快捷入口没打开时，在系统设置搜索“无障碍”。',
          ),
          SERVICE_NAME,
          button('打开系统无障碍', 'accessibility'),
        ).replace('<details>', '<details open>'),
        helpItem(
          '应用信息没有右上角 ⋮',
          paragraph(
            '从手机系统“设置 → 应用 → 应用管理／查看全部应用”进入“Tandrel”，查看页面右上角或“更多”入口。不同系统可能不提供该菜单。',
          ),
          button('重新打开本应用信息', 'app_info'),
        ),
        helpItem(
          '没有“允许受限设置”这一项',
          paragraph(
            'Android 11、12 通常不需要这一步。若无障碍开关可以直接开启，就直接开启；不要为了找该菜单反复卸载或清除数据。若系统仍明确提示受限，按该系统提示继续，或联系手机厂商确认入口。',
          ),
          button('回到开启服务步骤', 'nav:manual/2'),
        ),
        helpItem(
          '只看到“允许来自此来源”',
          paragraph(
            '它用于安装应用和更新，不等于允许受限设置。返回应用信息的“更多”菜单查找；没有这个菜单时，先确认无障碍是否本来就可以开启。',
          ),
          button('查看受限设置位置图', 'nav:restricted/1'),
        ),
        helpItem(
          '提示“管理员不允许”或设备受管理',
          paragraph(
            '这是设备管理方的限制。需要由设备管理员或家长在其管理设置中处理，本应用不能代为解除。',
          ),
        ),
      ) +
      button('查看 Android 官方说明', 'android_help', 'text-button') +
      button('回到连接检查', 'nav:check', 'primary')
    )
  }

  function reconnectScreen() {
    return (
      pageHead(
        '连接恢复',
        '开关亮着，也要检查实际连接',
        '系统清理、进程中断或强行停止后，可能需要重新连接。',
      ) +
      statusBox() +
      card('恢复本应用连接', ...reconnectSteps()) +
      card(
        '减少再次中断',
        paragraph(
          '停止游戏辅助请用控制条的“暂停”或“收起”。系统强行停止或后台清理后，可能需要重新开启。',
        ),
        paragraph(
          '需要时可在本应用信息中查看电池与后台运行设置。Shizuku 在运行期间才能自动恢复，手机重启后通常要先重新启动它。',
        ),
        paragraph('如果要手动关闭无障碍，先在自动恢复页关闭开关。'),
        button('查看本应用信息', 'app_info'),
      ) +
      button('重新检查连接', 'nav:check', 'primary')
    )
  }

  function reconnectSteps() {
    if (state.connection === 'connected') {
      return [paragraph('当前连接正常，可以直接返回首页。'), button('返回首页', 'home', 'primary')]
    }
    const steps = instructions(
      '如果已配置 Shizuku，先确认其中显示服务已运行，再尝试修复。',
      '手动处理时，在系统中只关闭再开启“Tandrel辅助”。不需要改其他服务。',
      '回本页检查，实际连接正常才算完成。',
    )
    return state.enabled && state.ready
      ? [
          steps,
          button('用 Shizuku 修复本应用连接', 'shizuku_repair', 'primary'),
          button('查看自动恢复开关', 'nav:shizuku/3'),
        ]
      : [
          steps,
          button('打开无障碍，重新开关本应用服务', 'accessibility', 'primary'),
          button('可选：配置自动恢复', 'nav:shizuku/0'),
        ]
  }

  const SHIZUKU_STEPS = [
    () => ({
      title: '安装并打开 Shizuku',
      content: [
        figure('shizuku', '这是独立的 Shizuku 应用，先安装，再打开'),
        paragraph('Shizuku 是可选的自动恢复方式。只想先使用辅助，可以返回选择手动开启。'),
        paragraph(
          '本应用内已提供经过完整性和签名校验的官方安装包。系统如询问“允许此来源安装应用”，由你确认后继续安装。',
        ),
        button(
          state.installed ? '打开 Shizuku' : '在应用内安装 Shizuku',
          'shizuku_setup',
          'primary',
        ),
        button('下一步：启动服务', 'nav:shizuku/1'),
        note('安装完成不等于 Shizuku 已运行。安装后返回这里，再点击一次“打开 Shizuku”。'),
      ],
    }),
    () => ({
      title: '按指引启动无线调试',
      content: [
        figure('wireless', '在 Shizuku 中选择“通过无线调试启动”，按其指引打开对应系统设置'),
        instructions(
          '保持手机连接 Wi-Fi；无线调试方式适用于 Android 11 及以上。',
          '如未开启开发者选项，在系统“关于手机”找到“版本号”（有的在软件信息内），连续点按至系统提示开发者模式，并按要求验证锁屏。',
          '在系统设置搜索“开发者选项”，按 Shizuku 指引开启无线调试及所需调试开关。',
        ),
        note(
          '调试开关提供的能力比普通应用权限更广。这是可选方式；不希望配置时，可使用手动无障碍。',
        ),
        button('打开 Shizuku 按其指引配置', 'shizuku_setup', 'primary'),
        button('下一步：配对与启动', 'nav:shizuku/2'),
      ],
    }),
    () => ({
      title: '完成配对，再点“启动”',
      content: [
        figure('pairing', '系统配对码填入 Shizuku 的配对通知，不填入本应用'),
        instructions(
          '在 Shizuku 中点击“配对”，再进入系统无线调试页。',
          '选择“使用配对码配对设备”，保持配对码窗口。',
          '在 Shizuku 的配对通知中输入系统显示的配对码。没有通知时，先检查 Shizuku 的通知是否允许显示。',
          '完成配对后回到 Shizuku，点击“启动”，等待显示“服务已运行”。',
        ),
        note('配对成功和服务启动是两步。配对码只用于本机的 Shizuku 配对，不要发给他人。'),
        button('打开 Shizuku 配对并启动', 'shizuku_setup', 'primary'),
        button('已启动，去授权自动恢复', 'nav:shizuku/3'),
        button('启动失败？查看官方逐项说明', 'shizuku_help', 'text-button'),
      ],
    }),
    () => ({
      title: '授权并开启自动恢复',
      content: [
        figure('shizuku-ready', '先确认 Shizuku 服务已运行，再返回本页开启开关'),
        `<p id="shizuku-prerequisite">${shizukuPrerequisite()}</p>`,
        button(state.installed ? '打开 Shizuku 检查运行状态' : '先安装 Shizuku', 'shizuku_setup'),
        restoreSwitch(),
        '<p class="small">开启时会先说明用途并请求 Shizuku 授权。系统授权完成、功能实际开启后，开关才会保持打开。</p>',
        `<p id="shizuku-status" role="status">${escapeText(state.shizukuStatus)}</p>`,
        button('修复本应用连接', 'shizuku_repair', 'secondary', !(state.ready && state.enabled)),
        note(
          '只恢复本应用，不改其他辅助服务。恢复连接不会自动开始游戏操作。关闭无障碍前，先关闭此开关。',
        ),
        button('检查辅助服务是否已连接', 'nav:check', 'primary'),
      ],
    }),
  ]

  function shizukuPrerequisite() {
    if (state.ready) return 'Shizuku 已运行，可以开启下方开关。'
    return state.installed
      ? 'Shizuku 已安装，但尚未检测到运行。请先回 Shizuku 点击“启动”。'
      : '还未安装 Shizuku，请先完成安装与启动。'
  }

  /** Whoever has it on can always turn it off. */
  function restoreSwitch() {
    const isDisabled = !state.ready && !state.enabled
    return `<label class="switch-row"><span>自动恢复无障碍</span><input type="checkbox" role="switch" id="auto-restore" aria-label="授权并开启自动恢复无障碍"${state.enabled ? ' checked' : ''}${isDisabled ? ' disabled' : ''}></label>`
  }

  /** @param {number} step */
  function shizukuScreen(step) {
    const { title, content } = SHIZUKU_STEPS[step]()
    return (
      pageHead(
        'Shizuku 自动恢复 · 可选',
        title,
        '先把 Shizuku 启动，再在本应用授权，最后检查辅助服务。',
      ) +
      stepBar('shizuku', ['安装', '配置', '配对启动', '授权恢复'], step) +
      statusBox() +
      card('按顺序完成', ...content) +
      button('改用手动开启无障碍', 'nav:manual/0', 'text-button')
    )
  }

  // ---- Routes.

  /** @type {Map<string, () => string>} */
  const SCREENS = new Map([
    ['start', startScreen],
    ['check', checkScreen],
    ['missing', missingScreen],
    ['reconnect', reconnectScreen],
    ...routesOf('manual', MANUAL_STEPS.length + 1, manualScreen),
    ...routesOf('restricted', RESTRICTED_STEPS.length, restrictedScreen),
    ...routesOf('shizuku', SHIZUKU_STEPS.length, shizukuScreen),
  ])

  /** @type {(name: string, steps: number, screen: (step: number) => string) => [string, () => string][]} */
  function routesOf(name, steps, screen) {
    return Array.from({ length: steps }, (_, step) => [`${name}/${step}`, () => screen(step)])
  }

  /** @param {string} target */
  function navigate(target) {
    if (!SCREENS.has(target)) return
    route = target
    callHost((bridge) => bridge.progress(target))
    render()
    window.scrollTo(0, 0)
    const title = document.getElementById('page-title')
    if (title) title.focus({ preventScroll: true })
  }

  /** The system's back gesture. Answers whether the page went back a step itself. */
  function back() {
    if (route === 'start') return false
    const [name, digit] = route.split('/')
    const step = Number(digit)
    navigate(step > 0 ? `${name}/${step - 1}` : 'start')
    return true
  }

  // ---- Drawing and the user's hands.

  const app = /** @type {HTMLElement} */ (document.getElementById('app'))

  function render() {
    const screen = SCREENS.get(route)
    if (screen) app.innerHTML = screen()
  }

  /** The same screen for another state, as the user left it: scrolled, opened and focused. */
  function renderInPlace() {
    const scrolled = window.scrollY
    const opened = helpItems().map((item) => item.open)
    const focused = app.contains(document.activeElement) ? document.activeElement : null
    const { id = '', dataset = {} } = /** @type {Partial<HTMLElement>} */ (focused || {})
    render()
    helpItems().forEach((item, index) => (item.open = opened[index]))
    const again = id
      ? document.getElementById(id)
      : dataset.action && app.querySelector(`[data-action="${dataset.action}"]`)
    if (again instanceof HTMLElement) again.focus({ preventScroll: true })
    window.scrollTo(0, scrolled)
  }

  const helpItems = () => [...app.querySelectorAll('details')]

  app.addEventListener('click', ({ target }) => {
    const pressed = target instanceof Element && target.closest('button')
    if (pressed && pressed.dataset.action) act(pressed.dataset.action)
  })

  /** @param {string} action */
  function act(action) {
    if (action.startsWith('nav:')) {
      navigate(action.slice('nav:'.length))
      return
    }
    if (action === 'check') navigate('check')
    callHost((bridge) => bridge.action(action))
  }

  // The switch shows what the app has reported, never what was only asked for.
  app.addEventListener('change', ({ target }) => {
    if (!(target instanceof HTMLInputElement) || target.id !== 'auto-restore') return
    const isWanted = target.checked
    target.checked = state.enabled
    act(isWanted ? 'shizuku_enable' : 'shizuku_disable')
  })

  // ---- The app around the page.

  /** @param {(bridge: SetupBridge) => void} call */
  function callHost(call) {
    const { SetupBridge: bridge } = /** @type {{ SetupBridge?: SetupBridge }} */ (
      /** @type {unknown} */ (window)
    )
    if (bridge) call(bridge)
  }

  /** @param {GuideUpdate} news */
  function update(news) {
    const before = state
    const { returnedFrom, route: wanted, ...changes } = news
    state = { ...state, ...changes }
    const isBackFromSettings = returnedFrom === 'accessibility'
    if (!started) {
      started = true
      open(isBackFromSettings ? 'check' : wanted, isBackFromSettings)
    } else if (isBackFromSettings) {
      navigate('check')
    } else if (changesScreen(before, state)) {
      renderInPlace()
    } else {
      showShizukuStatus()
    }
  }

  /** @type {(first: string | undefined, isReported: boolean) => void} */
  function open(first, isReported) {
    route = first && SCREENS.has(first) ? first : 'start'
    if (isReported) callHost((bridge) => bridge.progress(route))
    render()
  }

  /** @type {(before: GuideState, after: GuideState) => boolean} */
  const changesScreen = (before, after) =>
    before.connection !== after.connection ||
    before.installed !== after.installed ||
    before.ready !== after.ready ||
    before.enabled !== after.enabled

  function showShizukuStatus() {
    const line = document.getElementById('shizuku-status')
    const words = state.shizukuStatus || ''
    if (line && line.textContent !== words) line.textContent = words
  }

  /** @param {string | undefined} words what the app says about the phone; it may hold anything */
  function escapeText(words) {
    return (words || '').replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)
  }

  Object.assign(window, { SetupGuide: { update, back } })
  callHost((bridge) => bridge.ready())
})()

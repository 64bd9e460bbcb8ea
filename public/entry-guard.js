/**
 * Runs before the application, on whatever browser comes: brings the page to a safe address, and tells
 * where the application or its engine can't run. So it is written in the oldest syntax, needs nothing of
 * the application, and stays as it is when the rest is built.
 */
;(function () {
  'use strict'

  /** @typedef {'title' | 'text' | 'copy' | 'copied' | 'manual' | 'help' | 'close' | 'badge' | 'reload'} TextName */

  /** @type {Record<string, Record<TextName, string>>} */
  var compatTexts = {
    'zh-CN': {
      title: '当前浏览器无法运行引擎',
      text: '浏览器内核或系统缺少引擎需要的功能。请更新浏览器或系统；如果正在微信、QQ 等应用内打开，请尝试在浏览器中打开。',
      copy: '复制当前链接',
      copied: '已复制链接',
      manual: '请复制下方链接',
      help: '查看解决方法',
      close: '继续查看棋盘',
      badge: '引擎不可用 · 查看说明',
      reload: '页面资源加载失败 · 重新加载',
    },
    'zh-TW': {
      title: '目前的瀏覽器無法執行引擎',
      text: '瀏覽器核心或系統缺少引擎需要的功能。請更新瀏覽器或系統；如果正在微信、QQ 等應用程式內開啟，請改用瀏覽器開啟。',
      copy: '複製目前連結',
      copied: '已複製連結',
      manual: '請複製下方連結',
      help: '查看解決方法',
      close: '繼續查看棋盤',
      badge: '引擎無法使用 · 查看說明',
      reload: '頁面資源載入失敗 · 重新載入',
    },
    'en-US': {
      title: 'This browser cannot run the chess engine',
      text: 'Your browser or system lacks features required by the engine. Update it, or open this page in a browser instead of an in-app browser.',
      copy: 'Copy page link',
      copied: 'Link copied',
      manual: 'Copy the link below',
      help: 'How to fix this',
      close: 'Keep viewing the board',
      badge: 'Engine unavailable · Details',
      reload: 'Page resources could not load · Reload',
    },
    'vi-VN': {
      title: 'Trình duyệt này không chạy được engine',
      text: 'Trình duyệt hoặc hệ thống thiếu tính năng mà engine cần. Hãy cập nhật trình duyệt hoặc hệ thống; nếu đang mở trong WeChat, QQ hay ứng dụng khác, hãy mở trang bằng trình duyệt.',
      copy: 'Sao chép liên kết',
      copied: 'Đã sao chép liên kết',
      manual: 'Hãy sao chép liên kết bên dưới',
      help: 'Xem cách khắc phục',
      close: 'Tiếp tục xem bàn cờ',
      badge: 'Engine không khả dụng · Xem chi tiết',
      reload: 'Không tải được tài nguyên của trang · Tải lại',
    },
  }

  // The application's colours and sizes, which an old browser wouldn't find in its variables.
  var STYLES =
    '.compat-overlay{position:fixed;top:0;right:0;bottom:0;left:0;z-index:2147483000;display:flex;' +
    'overflow:auto;padding:16px;box-sizing:border-box;background:rgba(22,27,31,.28);' +
    '-webkit-overflow-scrolling:touch}' +
    '.compat-overlay[hidden],.compat-card [hidden],.compat-badge[hidden]{display:none}' +
    '.compat-card{box-sizing:border-box;width:100%;max-width:440px;margin:auto;padding:24px;' +
    'border-radius:14px;background:#fff;box-shadow:0 12px 36px rgba(22,27,31,.14)}' +
    '.compat-card,.compat-card input,.compat-card button,.compat-badge{color:#16191b;' +
    "font:400 14px/1.5 Plex,-apple-system,'PingFang SC','Noto Sans CJK SC','Microsoft YaHei',sans-serif}" +
    '.compat-card h2{margin:0 0 8px;font-size:16px;font-weight:600}' +
    '.compat-card p{margin:0 0 16px;color:#4a5156}' +
    '.compat-link{display:flex;flex-direction:column}' +
    // The words send the reader to the link below.
    '.compat-manual{flex-direction:column-reverse}' +
    '.compat-card input,.compat-card button,.compat-card a{box-sizing:border-box;min-height:40px;' +
    'margin:0 0 12px;padding:8px 12px;border:0;border-radius:8px}' +
    '.compat-card input{background:rgba(22,27,31,.045)}' +
    '.compat-card button{background:rgba(22,27,31,.085);font-weight:500;cursor:pointer}' +
    '.compat-card button.compat-copy{background:#0b62bf;color:#fff}' +
    '.compat-foot{display:flex;flex-wrap:wrap;justify-content:space-between;margin-bottom:-12px}' +
    '.compat-card a{margin-left:-12px;color:#0b62bf;font-weight:500;text-decoration:none}' +
    '.compat-badge{position:fixed;right:12px;bottom:12px;z-index:2147482999;min-height:40px;' +
    'padding:8px 14px;border:0;border-radius:999px;background:#fff;font-weight:500;cursor:pointer;' +
    'box-shadow:0 2px 6px rgba(22,27,31,.08),0 12px 36px rgba(22,27,31,.14)}' +
    '.compat-card :focus,.compat-badge:focus{outline:2px solid #1989fa;outline-offset:2px}'

  var TAB = 9
  var ESCAPE = 27
  var PLAIN_TEXT = 'text/plain;charset=UTF-8'
  var REQUEST_TIMEOUT_MS = 10000

  var isLocal = location.hostname === 'localhost' || location.hostname === '127.0.0.1'
  var language = compatLanguage()
  var texts = compatTexts[language]
  var isReady = false
  /** @type {ReturnType<typeof buildOverlay> | undefined} */
  var overlay

  /** @type {NonNullable<Window['XiangqiCompatibility']>} */
  var guard = {
    reason: null,
    isOpen: false,
    onToggle: null,
    show: show,
    ready: function () {
      isReady = true
      if (overlay) overlay.close.hidden = false
    },
  }
  window.XiangqiCompatibility = guard
  document.addEventListener('error', followFiles, true)

  keepWorkerOut()
  if (location.protocol === 'http:' && !isLocal) {
    location.replace(location.href.replace('http:', 'https:'))
  } else {
    checkBrowser()
  }

  /**
   * Without the files that it starts with, the application can't say so itself, or has no styles. Later it tells of
   * its other parts.
   * @param {Event} event
   */
  function followFiles(event) {
    var file = event.target
    var address = ''
    if (file instanceof HTMLScriptElement) address = file.src
    else if (file instanceof HTMLLinkElement && file.rel === 'stylesheet') address = file.href
    // What an extension of the browser adds is none of them.
    if (address.indexOf(location.origin) !== 0 || isReady || guard.reason) return
    document.removeEventListener('error', followFiles, true)
    if (document.body) offerReload()
    else document.addEventListener('DOMContentLoaded', offerReload)
  }

  function offerReload() {
    add(document.head, 'style', '', STYLES)
    var notice = add(document.body, 'div', '')
    notice.lang = language
    notice.setAttribute('role', 'alert')
    add(notice, 'button', 'compat-badge', texts.reload).addEventListener('click', function () {
      location.reload()
    })
  }

  /** The browser inside the QQ app doesn't get on with workers that keep files. */
  function keepWorkerOut() {
    if (!navigator.serviceWorker || navigator.userAgent.indexOf('TBS') < 0) return
    navigator.serviceWorker.register = function () {
      return new Promise(function () {})
    }
  }

  function checkBrowser() {
    var reason = findReason()
    if (!reason) return
    show(reason)
    if (isVisitor()) sendTelemetry('/api/client-events', describeFailure(reason))
  }

  /** Why this browser can't run the page or the engine that the page needs; null when it can. */
  function findReason() {
    if (!('noModule' in document.createElement('script'))) return 'modules'
    if (!knowsSyntax()) return 'javascript'
    if (document.documentElement.hasAttribute('data-no-engine')) return null
    if (!window.WebAssembly || typeof Worker !== 'function') return 'engine_api'
    return null
  }

  /**
   * Only older browsers are allowed to make code of text. The others would report the try as a breach of
   * their policy; they know the method `at`, which is younger than the syntax in question.
   */
  function knowsSyntax() {
    if ('at' in Array.prototype) return true
    try {
      return Boolean(new Function('value', 'return value?.length ?? 0'))
    } catch (error) {
      return !(error instanceof SyntaxError)
    }
  }

  /** The language of the settings, else the browser's. */
  function compatLanguage() {
    try {
      var stored = JSON.parse(localStorage.getItem('pikafish_settings') || '').ui_settings.language
      if (compatTexts.hasOwnProperty(stored)) return stored
    } catch (error) {
      // Nothing readable is stored.
    }
    var own =
      navigator.language ||
      /** @type {{ userLanguage?: string }} */ (navigator).userLanguage ||
      'en'
    if (compatTexts.hasOwnProperty(own)) return own
    if (/^zh-(tw|hk|mo|hant)/i.test(own)) return 'zh-TW'
    if (/^zh/i.test(own)) return 'zh-CN'
    return /^vi/i.test(own) ? 'vi-VN' : 'en-US'
  }

  function isVisitor() {
    return (
      !isLocal && !navigator.webdriver && !/bot\b|spider|HeadlessChrome/i.test(navigator.userAgent)
    )
  }

  /**
   * An event as the application itself would send it.
   * @param {string} reason
   */
  function describeFailure(reason) {
    return JSON.stringify({
      type: 'engine_fail',
      stage: 'browser_unsupported',
      message: reason,
      sessionId: Math.random().toString(36).slice(2, 10),
      ctx: { source: 'bootstrap', build: document.documentElement.getAttribute('data-build') },
    })
  }

  /**
   * By the first way that this browser knows.
   * @param {string} endpoint
   * @param {string} body
   */
  function sendTelemetry(endpoint, body) {
    try {
      if (navigator.sendBeacon(endpoint, new Blob([body], { type: PLAIN_TEXT }))) return
    } catch (error) {
      // It has no beacons.
    }
    try {
      fetch(endpoint, {
        method: 'POST',
        body: body,
        keepalive: true,
        headers: { 'Content-Type': PLAIN_TEXT },
      }).catch(function () {
        sendRequest(endpoint, body)
      })
    } catch (error) {
      sendRequest(endpoint, body)
    }
  }

  /**
   * @param {string} endpoint
   * @param {string} body
   */
  function sendRequest(endpoint, body) {
    try {
      var request = new XMLHttpRequest()
      request.open('POST', endpoint)
      request.timeout = REQUEST_TIMEOUT_MS
      request.setRequestHeader('Content-Type', PLAIN_TEXT)
      request.send(body)
    } catch (error) {
      // Nobody waits for it.
    }
  }

  /** @param {string} reason */
  function show(reason) {
    guard.reason = reason
    setOpen(true)
    if (!document.body) {
      document.addEventListener('DOMContentLoaded', function () {
        show(reason)
      })
      return
    }
    overlay = overlay || buildOverlay()
    overlay.close.hidden = !isReady
    overlay.badge.hidden = true
    overlay.root.hidden = false
    overlay.address.focus()
  }

  /** @param {boolean} isOpen */
  function setOpen(isOpen) {
    guard.isOpen = isOpen
    if (guard.onToggle) guard.onToggle(isOpen)
  }

  function buildOverlay() {
    var root = add(document.body, 'div', 'compat-overlay')
    var card = add(root, 'div', 'compat-card')
    add(card, 'h2', '', texts.title).id = 'compat-title'
    add(card, 'p', '', texts.text)
    var link = add(card, 'div', 'compat-link')
    var address = add(link, 'input', '')
    var copy = add(link, 'button', 'compat-copy', texts.copy)
    var foot = add(card, 'div', 'compat-foot')
    var help = add(foot, 'a', '', texts.help)
    var close = add(foot, 'button', '', texts.close)
    var badge = add(document.body, 'button', 'compat-badge', texts.badge)
    add(document.head, 'style', '', STYLES)

    root.lang = badge.lang = language
    root.setAttribute('role', 'dialog')
    root.setAttribute('aria-modal', 'true')
    root.setAttribute('aria-labelledby', 'compat-title')
    address.readOnly = true
    address.value = location.href
    address.setAttribute('aria-label', texts.copy)
    help.href = '/browser-help.html#' + language
    help.target = '_blank'
    help.rel = 'noopener'

    copy.addEventListener('click', function () {
      address.value = location.href
      var isCopied = copyFrom(address)
      copy.textContent = isCopied ? texts.copied : texts.manual
      link.className = isCopied ? 'compat-link' : 'compat-link compat-manual'
    })
    close.addEventListener('click', hide)
    badge.addEventListener('click', function () {
      show(guard.reason || '')
    })
    root.addEventListener('keydown', function (event) {
      event.stopPropagation()
      var last = isReady ? close : help
      if (event.keyCode !== TAB) return
      if (document.activeElement !== (event.shiftKey ? address : last)) return
      event.preventDefault()
      ;(event.shiftKey ? last : address).focus()
    })
    // Wherever the keyboard's focus is, Escape is for what lies on top.
    document.addEventListener(
      'keydown',
      function (event) {
        if (event.keyCode !== ESCAPE || root.hidden || !isReady) return
        event.stopPropagation()
        hide()
      },
      true,
    )
    return { root: root, address: address, close: close, badge: badge }

    function hide() {
      setOpen(false)
      root.hidden = true
      badge.hidden = false
      badge.focus()
    }
  }

  /**
   * Answers whether the browser says that it has copied the text.
   * @param {HTMLInputElement} field
   */
  function copyFrom(field) {
    field.focus()
    field.select()
    try {
      return document.execCommand('copy')
    } catch (error) {
      return false
    }
  }

  /**
   * @template {keyof HTMLElementTagNameMap} Tag
   * @param {Element} parent
   * @param {Tag} tag
   * @param {string} className
   * @param {string} [text]
   */
  function add(parent, tag, className, text) {
    var element = document.createElement(tag)
    element.className = className
    element.textContent = text || ''
    return parent.appendChild(element)
  }
})()

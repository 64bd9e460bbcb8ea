/**
 * The assistant app adds this script to the pages of its own copy of the site, whose files it serves
 * itself; no page here loads it. A worker that caches files would come between, and could answer with
 * the application where the engine's page is asked for.
 */
;(() => {
  const INITIALIZED = 'assistant-offline-initialized'
  const SETTINGS = 'pikafish_settings'

  switchOffCacheWorker()
  if (localStorage.getItem(INITIALIZED) === null) {
    localStorage.setItem(SETTINGS, JSON.stringify(withAssistantDefaults(readSettings())))
    localStorage.setItem(INITIALIZED, '1')
  }

  function switchOffCacheWorker() {
    const workers = navigator.serviceWorker
    if (!workers) return
    workers.register = () => Promise.reject(new Error('由应用直接提供离线资源'))
    workers
      .getRegistrations()
      .then((registrations) => Promise.all(registrations.map((one) => one.unregister())))
      .catch(() => {})
  }

  function readSettings() {
    try {
      return toObject(JSON.parse(localStorage.getItem(SETTINGS)))
    } catch {
      return {}
    }
  }

  /** Without a network there is nobody to ask for opening moves. */
  function withAssistantDefaults(settings) {
    return {
      ...settings,
      engine_settings: toObject(settings.engine_settings),
      thinking_settings: {
        ...toObject(settings.thinking_settings),
        chessdb: { query: false, auto_move: false, disable_ply: 10, always_use_egtb: false },
        book: { auto_move: 'off', min_score: null, min_games: 0, max_ply: 30 },
      },
      ui_settings: toObject(settings.ui_settings),
    }
  }

  function toObject(value) {
    return typeof value === 'object' && value !== null && !Array.isArray(value) ? value : {}
  }
})()

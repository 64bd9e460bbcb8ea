/** The bridge that the WeChat browser puts into its pages. */
interface PageBridge {
  invoke(name: string, args: object): void
  on(event: string, listener: () => void): void
}

/**
 * The WeChat browser on Android enlarges text by itself, in a way that breaks layouts. Asks it to stop, now and
 * whenever the user changes the size in its menu; `onReset` runs after each time.
 */
export function resetInAppBrowserFont(onReset: () => void): void {
  const { userAgent } = navigator
  if (!userAgent.includes('MicroMessenger') || !userAgent.includes('Android')) return

  const start = () => {
    const bridge = pageBridge()
    if (!bridge) return
    const reset = () => {
      bridge.invoke('setFontSizeCallback', { fontSize: 0 })
      onReset()
    }
    reset()
    bridge.on('menu:setfont', reset)
  }
  if (pageBridge()) start()
  else document.addEventListener('WeixinJSBridgeReady', start, { once: true })
}

function pageBridge(): PageBridge | null {
  const bridge: unknown = Reflect.get(window, 'WeixinJSBridge')
  return isPageBridge(bridge) ? bridge : null
}

function isPageBridge(value: unknown): value is PageBridge {
  return typeof value === 'object' && value !== null && 'invoke' in value && 'on' in value
}

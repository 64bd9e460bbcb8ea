const CLICK_HANDLERS = /^on(Click|Mousedown|Mouseup)(Capture)?$/

/** Elements that a touch browser takes for clickable, and may therefore treat a tap on as a hover. */
export function isClickable(element: Element): boolean {
  if (element.matches('button, input, select, textarea')) return !element.matches(':disabled')
  if (element.matches('a[href], label, summary, iframe')) return true
  if (element instanceof HTMLElement && element.isContentEditable) return true
  return handlerNames(element).some((name) => CLICK_HANDLERS.test(name))
}

/** The framework keeps an element's handlers in a record under a symbol of its own. */
function handlerNames(element: Element): string[] {
  const key = Object.getOwnPropertySymbols(element).find((symbol) => symbol.description === '_vei')
  const handlers: unknown = key && Reflect.get(element, key)
  if (typeof handlers !== 'object' || handlers === null) return []
  return Object.entries(handlers).flatMap(([name, handler]) => (handler ? [name] : []))
}

export function isVisibleOnScreen(element: Element): boolean {
  const box = element.getBoundingClientRect()
  if (box.width <= 1 || box.height <= 1) return false
  if (box.bottom <= 0 || box.right <= 0) return false
  if (box.top >= window.innerHeight || box.left >= window.innerWidth) return false
  const { visibility, opacity } = getComputedStyle(element)
  return visibility !== 'hidden' && Number(opacity) > 0
}

/** For example "MoveList › button.tool-btn.is-active". */
export function describeElement(element: Element): string {
  const component = componentName(element)
  const origin = component ? `${component} › ` : ''
  return [origin + element.tagName.toLowerCase(), ...element.classList].join('.')
}

/** The framework notes an element's component in development builds only. */
function componentName(element: Element): string | undefined {
  const type: unknown = Reflect.get(element, '__vueParentComponent')?.type
  if (typeof type !== 'object' || type === null) return undefined
  const name: unknown = Reflect.get(type, 'name') ?? Reflect.get(type, '__name')
  return typeof name === 'string' ? name : undefined
}

/** Adds the node and everything inside it that is clickable and on screen. */
export function collectClickables(node: Node, found: Set<Element>): void {
  if (!(node instanceof Element)) return
  for (const element of [node, ...node.querySelectorAll('*')]) {
    if (isClickable(element) && isVisibleOnScreen(element)) found.add(element)
  }
}

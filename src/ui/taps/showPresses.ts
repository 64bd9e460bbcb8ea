/** By then a finger that scrolls has usually moved: the rows that it only touches stay as they are. */
const SCROLL_MS = 60
/** Long enough to be seen, also of a tap that is over before the next frame. */
const SHOWN_MS = 100

/**
 * Marks what a finger presses with `data-pressed`. Browsers wait longer whether the finger scrolls, and style it as
 * `:active` only when the click already keeps the page busy.
 */
export function showPresses(): void {
  let pressed: HTMLElement | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  const show = () => pressed?.setAttribute('data-pressed', '')

  function release(): void {
    clearTimeout(timer)
    pressed?.removeAttribute('data-pressed')
    pressed = null
  }

  function press({ target, pointerType }: PointerEvent): void {
    release()
    if (pointerType === 'mouse' || !(target instanceof Element)) return
    pressed = target.closest<HTMLElement>('.press, .button')
    timer = setTimeout(show, SCROLL_MS)
  }

  function lift(): void {
    clearTimeout(timer)
    show()
    timer = setTimeout(release, SHOWN_MS)
  }

  const options = { capture: true, passive: true }
  document.addEventListener('pointerdown', press, options)
  document.addEventListener('pointerup', lift, options)
  // The finger scrolls.
  document.addEventListener('pointercancel', release, options)
}

/** Long enough to be seen, also of a tap that is over before the next frame. */
const SHOWN_MS = 100

/**
 * Marks what a finger presses with `data-pressed`, at once. Browsers first wait whether the finger scrolls, and style
 * it as `:active` only when the click already keeps the page busy.
 */
export function showPresses(): void {
  let pressed: HTMLElement | null = null
  let timer: ReturnType<typeof setTimeout> | undefined

  function release(): void {
    clearTimeout(timer)
    pressed?.removeAttribute('data-pressed')
    pressed = null
  }

  function press({ target, pointerType }: PointerEvent): void {
    release()
    if (pointerType === 'mouse' || !(target instanceof Element)) return
    pressed = target.closest<HTMLElement>('.press, .button')
    pressed?.setAttribute('data-pressed', '')
  }

  const options = { capture: true, passive: true }
  document.addEventListener('pointerdown', press, options)
  document.addEventListener('pointerup', () => (timer = setTimeout(release, SHOWN_MS)), options)
  // The finger scrolls.
  document.addEventListener('pointercancel', release, options)
}

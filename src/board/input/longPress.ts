const LONG_PRESS_MS = 500
const MAX_MOVE = 10
const VIBRATION_MS = 10

interface Press {
  id: number
  clientX: number
  clientY: number
  timer: ReturnType<typeof setTimeout>
}

/** A finger that stays where it is opens the board's menu, as a right click does. */
export class LongPress {
  private press: Press | null = null
  /** The last press opened the menu, and its finger may still be down. */
  private fired = false

  /** `onFire` answers whether the menu was opened. */
  constructor(private readonly onFire: (place: { clientX: number; clientY: number }) => boolean) {}

  /** Whether a context menu that the browser offers now would be a second answer to the same press. */
  get ownsMenu(): boolean {
    return this.press !== null || this.fired
  }

  get hasFired(): boolean {
    return this.fired
  }

  /** A second finger means another gesture: it ends the first one's press and starts none. */
  start({ pointerId, pointerType, button, clientX, clientY }: PointerEvent): void {
    this.fired = false
    if (this.press) {
      this.cancel()
      return
    }
    if (pointerType === 'mouse' || button > 0) return
    const timer = setTimeout(() => this.fire(), LONG_PRESS_MS)
    this.press = { id: pointerId, clientX, clientY, timer }
  }

  move({ pointerId, clientX, clientY }: PointerEvent): void {
    if (this.press?.id !== pointerId) return
    const isFar =
      Math.abs(clientX - this.press.clientX) > MAX_MOVE ||
      Math.abs(clientY - this.press.clientY) > MAX_MOVE
    if (isFar) this.cancel()
  }

  end({ pointerId }: PointerEvent): void {
    if (this.press?.id === pointerId) this.cancel()
  }

  cancel(): void {
    clearTimeout(this.press?.timer)
    this.press = null
  }

  private fire(): void {
    const { press } = this
    this.press = null
    if (!press || !this.onFire(press)) return
    this.fired = true
    vibrate()
  }
}

function vibrate(): void {
  try {
    navigator.vibrate?.(VIBRATION_MS)
  } catch {
    // Some web views refuse; the menu is open all the same.
  }
}

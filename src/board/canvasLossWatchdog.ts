type Listener = () => void

const PROBE_INTERVAL_MS = 500
const MAX_FAILURES = 20

/**
 * Notices when the browser has thrown away what canvases hold, as some devices do under memory
 * pressure without telling the page: one painted pixel is read back every half second.
 */
export class CanvasLossWatchdog {
  private readonly listeners = new Set<Listener>()
  private probe: CanvasRenderingContext2D | null = null
  private timer: ReturnType<typeof setInterval> | undefined
  private failures = 0

  /** Answers what ends the subscription. */
  subscribe(listener: Listener): () => void {
    this.listeners.add(listener)
    this.start()
    return () => {
      this.listeners.delete(listener)
      if (this.listeners.size === 0) this.stop()
    }
  }

  private start(): void {
    if (this.timer !== undefined) return
    this.failures = 0
    // Where pixels can't be read back, nothing could ever be noticed.
    if (this.paintProbe()) this.timer = setInterval(() => this.check(), PROBE_INTERVAL_MS)
  }

  private stop(): void {
    clearInterval(this.timer)
    this.timer = undefined
  }

  private check(): void {
    if (document.hidden) return
    const painted = this.isPainted()
    if (painted === undefined) return
    if (painted) {
      this.failures = 0
      return
    }

    this.failures = this.paintProbe() ? 0 : this.failures + 1
    if (this.failures >= MAX_FAILURES) this.stop()
    for (const listener of this.listeners) tell(listener)
  }

  private paintProbe(): boolean {
    try {
      this.probe ??= createProbe()
      if (!this.probe) return false
      this.probe.fillStyle = '#000'
      this.probe.fillRect(0, 0, 1, 1)
      return this.isPainted() === true
    } catch {
      return false
    }
  }

  /** Undefined when the pixel can't be read now. */
  private isPainted(): boolean | undefined {
    try {
      return this.probe?.getImageData(0, 0, 1, 1).data[3] === 255
    } catch {
      return undefined
    }
  }
}

/** All boards of the page share one. */
export const canvasLossWatchdog = new CanvasLossWatchdog()

function createProbe(): CanvasRenderingContext2D | null {
  const canvas = document.createElement('canvas')
  canvas.width = 1
  canvas.height = 1
  return canvas.getContext('2d', { willReadFrequently: true })
}

function tell(listener: Listener): void {
  try {
    listener()
  } catch {
    // One board's failure must not keep the others from repainting.
  }
}

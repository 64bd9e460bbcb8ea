// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { BoardAudio } from './boardAudio'

/** Counts what a page's sound output is asked to do; its clock stands still unless `time` is moved. */
const output = { time: 0, contexts: 0, starts: [] as string[] }

class FakeAudioContext {
  state = 'suspended'
  destination = {}
  constructor() {
    output.contexts++
  }
  get currentTime() {
    return output.time
  }
  async resume() {
    this.state = 'running'
  }
  async close() {
    this.state = 'closed'
  }
  async decodeAudioData(file: ArrayBuffer, done: (buffer: string) => void) {
    done(new TextDecoder().decode(file))
  }
  createGain() {
    return { gain: { value: 1 }, connect() {}, disconnect() {} }
  }
  createBufferSource() {
    return {
      buffer: '',
      connect() {},
      disconnect() {},
      addEventListener() {},
      start() {
        output.starts.push(this.buffer)
      },
    }
  }
}

const serveFile = async (url: string) => new Response(url)
const onError = vi.fn()
let audio: BoardAudio

beforeEach(() => {
  vi.useFakeTimers()
  Object.assign(output, { time: 0, contexts: 0, starts: [] })
  onError.mockReset()
  vi.stubGlobal('AudioContext', FakeAudioContext)
  vi.stubGlobal('fetch', vi.fn(serveFile))
  audio = new BoardAudio((name) => name, onError)
})

afterEach(() => {
  audio.dispose()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

describe('sounds of the board', () => {
  it('plays the sounds of one move together', async () => {
    expect(await audio.play(['capture', 'check'])).toBe(true)
    expect(output.starts).toEqual(['capture', 'check'])
  })

  it('keeps moves apart and lets the newest replace one that waits', async () => {
    await audio.play('move')
    const waiting = audio.play('capture')
    const newest = audio.play('check')
    await vi.advanceTimersByTimeAsync(99)
    expect(output.starts).toEqual(['move'])
    await vi.advanceTimersByTimeAsync(1)
    expect(await waiting).toBe(false)
    expect(await newest).toBe(true)
    expect(output.starts).toEqual(['move', 'check'])
  })

  it('drops a sound that comes too late for its move', async () => {
    let wake = () => {}
    vi.spyOn(FakeAudioContext.prototype, 'resume').mockReturnValueOnce(
      new Promise((resolve) => (wake = resolve)),
    )
    const late = audio.play('move')
    await vi.advanceTimersByTimeAsync(1001)
    wake()
    expect(await late).toBe(false)
    expect(output.starts).toEqual([])
  })

  it('fetches a lost file again, and tells of it once', async () => {
    audio.dispose()
    vi.stubGlobal(
      'fetch',
      vi.fn(async () => new Response('', { status: 503 })),
    )
    audio = new BoardAudio((name) => name, onError)
    for (let attempt = 0; attempt < 3; attempt++) {
      expect(await audio.play('move')).toBe(false)
      await vi.advanceTimersByTimeAsync(100)
    }
    expect(onError).toHaveBeenCalledTimes(1)
    expect(onError).toHaveBeenCalledWith('load', ['move'], expect.any(Error))

    vi.stubGlobal('fetch', vi.fn(serveFile))
    expect(await audio.play('move')).toBe(true)
  })

  it('replaces an output that stands still, at the next gesture', async () => {
    const touch = async () => {
      document.dispatchEvent(new Event('pointerdown'))
      await vi.advanceTimersByTimeAsync(0)
    }
    await touch()
    await touch()
    output.time = 1
    await vi.advanceTimersByTimeAsync(60_000)
    await touch()
    expect(output.contexts).toBe(1)
    await vi.advanceTimersByTimeAsync(12_000)
    await touch()
    expect(output.contexts).toBe(2)
    expect(await audio.play('move')).toBe(true)
  })

  it('leaves to the page what the native player refuses', async () => {
    audio.dispose()
    const native = {
      load: vi.fn(async (name: string) => name === 'capture'),
      play: vi.fn(async () => true),
    }
    audio = new BoardAudio((name) => name, onError, native)
    expect(await audio.play(['capture', 'check'], 0.5)).toBe(true)
    expect(native.play.mock.calls).toEqual([['capture', 0.5]])
    expect(output.starts).toEqual(['check'])
  })

  it('is silent after its end', async () => {
    audio.dispose()
    expect(await audio.play('move')).toBe(false)
    expect(await audio.resume(true)).toBe(false)
    expect(onError).not.toHaveBeenCalled()
  })
})

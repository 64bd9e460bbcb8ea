// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { BoardAudio } from './boardAudio'

/** Counts what a page's sound output is asked to do; its clock stands still unless `time` is moved. */
const output = { time: 0, contexts: 0, state: '', starts: [] as string[] }

/**
 * Takes the place of the browser's output and keeps its state in `output`, so a test can read it
 * without holding the instance. It begins suspended and counts as running only once it is resumed.
 * Its buffers are plain strings, the decoded text of a file.
 */
class FakeAudioContext {
  destination = {}
  constructor() {
    output.contexts++
    output.state = 'suspended'
  }
  get state() {
    return output.state
  }
  get currentTime() {
    return output.time
  }
  async resume() {
    output.state = 'running'
  }
  async suspend() {
    output.state = 'suspended'
  }
  async close() {
    output.state = 'closed'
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

/**
 * The body of the answer is the address asked for. As `urlOf` returns the bare name in these
 * tests, that name travels through fetching and decoding into `output.starts`.
 */
const serveFile = async (url: string) => new Response(url)
const onError = vi.fn()
let audio: BoardAudio

/** Lets the page answer the tap first, which a new output waits for. */
async function openOutput() {
  const opened = audio.resume(true)
  // A new output waits 50 ms on a timer, so awaiting `opened` before the fake clock moves would
  // hang.
  await vi.advanceTimersByTimeAsync(100)
  await opened
}

beforeEach(async () => {
  vi.useFakeTimers()
  Object.assign(output, { time: 0, contexts: 0, starts: [] })
  onError.mockReset()
  vi.stubGlobal('AudioContext', FakeAudioContext)
  vi.stubGlobal('fetch', vi.fn(serveFile))
  audio = new BoardAudio((name) => name, onError)
  // Every test thus begins with one context that is counted and running.
  await openOutput()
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
    // Both waits end at 100 ms, but the older request finds that it is no longer the latest.
    expect(await waiting).toBe(false)
    expect(await newest).toBe(true)
    expect(output.starts).toEqual(['move', 'check'])
  })

  it('drops a sound that comes too late for its move', async () => {
    // It has to wake the output first.
    await vi.advanceTimersByTimeAsync(15_000)
    let wake = () => {}
    vi.spyOn(FakeAudioContext.prototype, 'resume').mockReturnValueOnce(
      new Promise((resolve) => (wake = resolve)),
    )
    const late = audio.play('move')
    // The limit of 1000 ms is checked again once the output is awake, and 1001 ms is just past it.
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
    await openOutput()
    for (let attempt = 0; attempt < 3; attempt++) {
      expect(await audio.play('move')).toBe(false)
      await vi.advanceTimersByTimeAsync(100)
    }
    // The first failure is kept quiet as a passing one, the second is told, and the third is
    // dropped because the same stage and sound were told before.
    expect(onError).toHaveBeenCalledTimes(1)
    expect(onError).toHaveBeenCalledWith('load', ['move'], expect.any(Error))

    vi.stubGlobal('fetch', vi.fn(serveFile))
    expect(await audio.play('move')).toBe(true)
  })

  it('opens in the first timer after a gesture, the only one that Safari lets open it', async () => {
    audio.dispose()
    audio = new BoardAudio((name) => name, onError)
    document.dispatchEvent(new Event('pointerup'))
    await vi.advanceTimersToNextTimerAsync()
    // One context comes from the setup and one from this gesture. A second timer set inside the
    // first would leave the count at 1 here.
    expect(output.contexts).toBe(2)
  })

  it('rests some time after the last sound, and wakes for the next one', async () => {
    // The opening set a rest 15 seconds ahead. Playing after 10 has to start that count anew, or
    // the output would be suspended about 5 seconds later.
    await vi.advanceTimersByTimeAsync(10_000)
    await audio.play('move')
    await vi.advanceTimersByTimeAsync(14_999)
    expect(output.state).toBe('running')
    await vi.advanceTimersByTimeAsync(1)
    expect(output.state).toBe('suspended')
    document.dispatchEvent(new Event('pointerup'))
    await vi.advanceTimersByTimeAsync(0)
    expect(output.state).toBe('suspended')
    expect(await audio.play('move')).toBe(true)
    expect(output.state).toBe('running')
    expect(output.contexts).toBe(1)
  })

  it('replaces an output that stands still, at the next gesture', async () => {
    const touch = async () => {
      document.dispatchEvent(new Event('pointerup'))
      await vi.advanceTimersByTimeAsync(0)
    }
    await touch()
    await touch()
    output.time = 1
    // The output rests for about 45 of these 60 seconds. Waking it shifts the clock's last
    // movement by that time, so the touch after `play` sees a stall of 0 ms and keeps the context.
    await vi.advanceTimersByTimeAsync(60_000)
    await audio.play('move')
    await touch()
    expect(output.contexts).toBe(1)
    // Playback time has now stood at 1 for 12 seconds, which is the stall limit before any rebuild
    // and still short of the 15 after which the output would rest.
    await vi.advanceTimersByTimeAsync(12_000)
    await touch()
    await vi.advanceTimersByTimeAsync(100)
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
    await openOutput()
    expect(await audio.play(['capture', 'check'], 0.5)).toBe(true)
    // The request is split: `load` accepted `capture` and refused `check`, which therefore starts
    // on the page.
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

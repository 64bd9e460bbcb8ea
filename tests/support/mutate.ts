import { vi } from 'vitest'

/** How many damaged samples each call tries. MUTATIONS=100000 in the environment makes a long run. */
const LONG_RUN = Number(process.env.MUTATIONS)
const RUNS = LONG_RUN || 400

// 0 is no limit.
if (LONG_RUN) vi.setConfig({ testTimeout: 0 })

/** What parsers look for, so that it turns up in the wrong places. */
const TELLING_CHARACTERS =
  '[]{}()<>（）"\'\\/|&;:+-.=_*#0123456789 \n\r\t\0abehiknprwBCNPR炮二平五前中后'
const TELLING_BYTES = [0, 1, 2, 0x10, 0x20, 0x7f, 0x80, 0xfe, 0xff]

/** Below a given number; the same sequence on every run, so that a failure comes back. */
export type Random = (limit: number) => number

/** Hands damaged copies of texts to a reader, which must take them without throwing. */
export function mutateText(samples: readonly string[], read: (text: string) => void): void {
  const codes = (text: string) => text.split('').map((character) => character.charCodeAt(0))
  mutate(samples.map(codes), codes(TELLING_CHARACTERS), (damaged) => {
    const text = damaged.map((code) => String.fromCharCode(code)).join('')
    attempt(() => read(text), JSON.stringify(text))
  })
}

/** Hands damaged copies of files to a reader, which must take them without throwing. */
export function mutateBytes(
  samples: readonly Uint8Array[],
  read: (bytes: Uint8Array<ArrayBuffer>) => void,
): void {
  mutate(
    samples.map((sample) => [...sample]),
    TELLING_BYTES,
    (damaged) => {
      const bytes = Uint8Array.from(damaged)
      attempt(() => read(bytes), Buffer.from(bytes).toString('base64'))
    },
  )
}

function mutate(samples: number[][], telling: number[], read: (damaged: number[]) => void): void {
  const random = startRandom()
  for (let run = 0; run < RUNS; run++) {
    let damaged = samples[run % samples.length]
    const other = samples[random(samples.length)]
    for (let wounds = 1 + random(4); wounds > 0; wounds--) {
      damaged = wound(damaged, other, telling, random)
    }
    read(damaged)
  }
}

function wound(units: number[], other: number[], telling: number[], random: Random): number[] {
  const at = random(units.length + 1)
  const end = Math.min(units.length, at + 1 + random(random(2) === 0 ? 4 : units.length + 1))
  const [before, middle, after] = [units.slice(0, at), units.slice(at, end), units.slice(end)]
  const piece = telling[random(telling.length)]
  switch (random(7)) {
    case 0:
      return [...before, piece, ...units.slice(at + 1)]
    case 1:
      return [...before, piece, ...units.slice(at)]
    case 2:
      return [...before, ...after]
    case 3:
      return [...before, ...middle, ...middle, ...after]
    case 4:
      return [...middle, ...before, ...after]
    case 5:
      return before
    default:
      return [...before, ...other.slice(random(other.length + 1))]
  }
}

export function startRandom(): Random {
  let state = 20_260_908
  return (limit) => {
    state = (Math.imul(state, 1_103_515_245) + 12_345) >>> 0
    return Math.floor((state / 2 ** 32) * limit)
  }
}

function attempt(read: () => void, sample: string): void {
  try {
    read()
  } catch (cause) {
    throw new Error(`The reader failed on ${sample}`, { cause })
  }
}

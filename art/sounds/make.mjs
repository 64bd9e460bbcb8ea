import { writeFileSync } from 'node:fs'
import { createRandom } from '../board/noise.mjs'
import { waveFile } from './waveFile.mjs'
import { BOARD, PIECE, SAMPLE_RATE, block, strike } from './wood.mjs'

/**
 * Makes the board's sounds in public/skins/default-v3/: `node art/sounds/make.mjs`. The offline worker keeps them by
 * address, like the pictures beside them: changed ones need a new folder.
 */

/** A piece set down flat: its edge first, then the rest of it. */
const SET_DOWN = [
  { body: BOARD, force: 1, contact: 0.0006 },
  { body: PIECE, force: 0.35, contact: 0.0003 },
  { body: BOARD, at: 0.021, force: 0.2, contact: 0.0005 },
  { body: PIECE, at: 0.021, force: 0.14, contact: 0.0003 },
]

/** Check sounds together with the move that gives it, and so begins a little later. */
const SOUNDS = {
  move: { seconds: 0.18, peak: 0.6, strokes: SET_DOWN },
  capture: {
    seconds: 0.24,
    peak: 0.75,
    strokes: [
      { body: PIECE, force: 0.9, contact: 0.0003 },
      { body: PIECE, at: 0.012, force: 0.4, contact: 0.0004 },
      ...SET_DOWN.map((stroke) => ({ ...stroke, at: (stroke.at ?? 0) + 0.046 })),
    ],
  },
  check: {
    seconds: 0.42,
    peak: 0.62,
    strokes: [
      { body: block(587), at: 0.09, force: 0.8, contact: 0.0007 },
      { body: block(784), at: 0.19, force: 1, contact: 0.0007 },
    ],
  },
  checkmate: {
    seconds: 0.62,
    peak: 0.75,
    strokes: [
      { body: block(784), at: 0.09, force: 0.8, contact: 0.0007 },
      { body: block(587), at: 0.2, force: 0.85, contact: 0.0007 },
      { body: block(392), at: 0.33, force: 1, contact: 0.0009 },
      { body: BOARD, at: 0.33, force: 0.7, contact: 0.0014 },
    ],
  },
  select: {
    seconds: 0.12,
    peak: 0.3,
    strokes: [
      { body: PIECE, force: 0.8, contact: 0.0004 },
      { body: BOARD, force: 0.3, contact: 0.0005 },
    ],
  },
}

/** The nearest surfaces of a room throw a little back: delay in seconds, and share. */
const REFLECTIONS = [
  [0.0071, 0.16],
  [0.0113, 0.11],
  [0.0187, 0.08],
  [0.0291, 0.05],
]
const FADE_OUT = 0.03

const output = new URL('../../public/skins/default-v3/', import.meta.url)
for (const [name, sound] of Object.entries(SOUNDS)) {
  writeFileSync(new URL(`${name}.wav`, output), waveFile(render(sound), SAMPLE_RATE))
}

function render({ seconds, peak, strokes }) {
  const random = createRandom(20260908)
  const dry = new Float64Array(Math.round(seconds * SAMPLE_RATE))
  for (const stroke of strokes) strike(dry, random, stroke)

  const samples = dry.map((sample, index) => {
    const thrownBack = REFLECTIONS.map(
      ([delay, share]) => share * (dry[index - Math.round(delay * SAMPLE_RATE)] ?? 0),
    )
    return thrownBack.reduce((sum, part) => sum + part, sample)
  })
  const loudest = samples.reduce((most, sample) => Math.max(most, Math.abs(sample)), 0)
  const fadeLength = FADE_OUT * SAMPLE_RATE
  return samples.map(
    (sample, index) =>
      (sample / loudest) * peak * Math.min(1, (samples.length - 1 - index) / fadeLength),
  )
}

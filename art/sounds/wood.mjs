/**
 * How struck wood sounds: every mode of the body is a resonator that rings on at its own pitch, higher ones for a
 * shorter time. A soft or slow touch wakes only the low ones.
 */

export const SAMPLE_RATE = 44_100

/** A board on a table: a low body, and modes that lie too close to make a tone. */
export const BOARD = [
  { hz: 238, ring: 0.13, gain: 0.22 },
  { hz: 417, ring: 0.115, gain: -0.5 },
  { hz: 655, ring: 0.105, gain: 0.9 },
  { hz: 963, ring: 0.09, gain: -1 },
  { hz: 1420, ring: 0.07, gain: 1 },
  { hz: 2110, ring: 0.048, gain: -0.85 },
  { hz: 3050, ring: 0.03, gain: 0.6 },
]

/** A small hard disc. */
export const PIECE = [
  { hz: 1180, ring: 0.055, gain: 0.8 },
  { hz: 1975, ring: 0.045, gain: -1 },
  { hz: 3140, ring: 0.032, gain: 0.6 },
  { hz: 4620, ring: 0.02, gain: -0.4 },
]

/** A hollow block, which has a pitch. */
export function block(hz) {
  return [
    { hz, ring: 0.2, gain: 1 },
    { hz: hz * 1.52, ring: 0.09, gain: 0.35 },
    { hz: hz * 2.71, ring: 0.06, gain: 0.4 },
    { hz: hz * 4.35, ring: 0.03, gain: 0.2 },
  ]
}

/** Wood is stiffer along its grain than across it, so that each mode comes as two neighbours. */
const GRAIN_SPLIT = [
  { pitch: 1, share: 0.75 },
  { pitch: 1.021, share: 0.25 },
]
/** The two surfaces rub for a moment: a hiss that fades to a third in this time. */
const RUB_FADE = 0.0016

/**
 * Adds one stroke to the samples. Times are in seconds: `contact` is how long the two bodies touch, `ring` how long a
 * mode takes to fade by 60 dB.
 */
export function strike(samples, random, { body, at = 0, force = 1, contact = 0.001, rub = 1.6 }) {
  const start = Math.round(at * SAMPLE_RATE)
  const push = pushOf(force, Math.round(contact * SAMPLE_RATE))
  for (const { hz, ring, gain } of body) {
    for (const { pitch, share } of GRAIN_SPLIT) {
      addMode(samples, start, push, { hz: hz * pitch, ring, gain: gain * share })
    }
  }
  addRub(samples, start, random, force * rub)
}

/** Half a wave whose samples add up to the force. */
function pushOf(force, length) {
  return Array.from(
    { length },
    (_, index) => (force * Math.PI * Math.sin((Math.PI * (index + 0.5)) / length)) / (2 * length),
  )
}

function addMode(samples, start, push, { hz, ring, gain }) {
  const damping = 10 ** (-3 / (ring * SAMPLE_RATE))
  const turn = (2 * Math.PI * hz) / SAMPLE_RATE
  const feedback = 2 * damping * Math.cos(turn)
  let last = 0
  let beforeLast = 0
  for (let index = start; index < samples.length; index++) {
    const input = (push[index - start] ?? 0) * gain * Math.sin(turn)
    const value = input + feedback * last - damping ** 2 * beforeLast
    samples[index] += value
    beforeLast = last
    last = value
  }
}

function addRub(samples, start, random, loudness) {
  let soft = 0
  for (let index = start; index < samples.length; index++) {
    const fade = Math.exp(-(index - start) / (RUB_FADE * SAMPLE_RATE))
    // Each sample moves part of the way to the next grain, which takes the edge off; the steps alone leave no rumble.
    const step = (2 * random() - 1 - soft) * 0.4
    soft += step
    samples[index] += step * loudness * fade
  }
}

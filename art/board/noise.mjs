/** Gradient noise and repeatable random numbers: the same script draws the same pictures everywhere. */

/** @param {number} seed */
export function createRandom(seed) {
  let state = seed >>> 0
  return () => {
    state = (state * 1664525 + 1013904223) >>> 0
    return state / 2 ** 32
  }
}

const SHUFFLED = shuffledBytes(createRandom(20260908))

/** Smooth hills and valleys, one to a unit, between about -0.7 and 0.7. */
export function noise(x, y) {
  const column = Math.floor(x)
  const row = Math.floor(y)
  const dx = x - column
  const dy = y - row
  const above = mix(slope(column, row, dx, dy), slope(column + 1, row, dx - 1, dy), ease(dx))
  const below = mix(
    slope(column, row + 1, dx, dy - 1),
    slope(column + 1, row + 1, dx - 1, dy - 1),
    ease(dx),
  )
  return mix(above, below, ease(dy))
}

/** A fixed number from 0 to 1 for each whole number. */
export function scatter(index) {
  return SHUFFLED[index & 255] / 255
}

export function mix(a, b, share) {
  return a + (b - a) * share
}

export function clamp(value, min, max) {
  return Math.max(min, Math.min(max, value))
}

function slope(column, row, dx, dy) {
  const angle = (SHUFFLED[(SHUFFLED[column & 255] + row) & 255] & 15) * (Math.PI / 8)
  return Math.cos(angle) * dx + Math.sin(angle) * dy
}

function ease(t) {
  return t * t * t * (t * (t * 6 - 15) + 10)
}

function shuffledBytes(random) {
  const bytes = Uint8Array.from({ length: 256 }, (_, i) => i)
  for (let i = 255; i > 0; i--) {
    const j = Math.floor(random() * (i + 1))
    ;[bytes[i], bytes[j]] = [bytes[j], bytes[i]]
  }
  return bytes
}

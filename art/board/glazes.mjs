import { shade } from './materials.mjs'
import { clamp, mix, noise, scatter } from './noise.mjs'

/** Fired clay under glass. */

/** Pale green glaze over a net of fine cracks, deeper where it pooled. */
export function celadon({ light, dark, deep, crack }, shift = 0) {
  return (boardX, boardY) => {
    const x = boardX + shift
    const y = boardY + shift * 0.37
    const pool = noise(x * 0.006, y * 0.008) * 0.7 + noise(x * 0.03 + 5, y * 0.02) * 0.16
    const ground = shade([light, dark, deep], clamp(0.5 + pool, 0, 1.6))
    const large = clamp(1.15 - crackle(x, y, 52) / 0.32, 0, 1) * 0.42
    const fine = clamp(1.15 - crackle(x + 300, y + 170, 19) / 0.26, 0, 1) * 0.17
    const line = Math.max(large, fine)
    return ground.map((channel, i) => mix(channel, crack[i], line))
  }
}

/** A glaze so even that only its depth shows. */
export function glaze({ light, dark, deep }, shift = 0) {
  return (boardX, y) => {
    const x = boardX + shift
    const pool = noise(x * 0.035, y * 0.035) * 0.5 + noise(x * 0.11 + 5, y * 0.11) * 0.14
    return shade([light, dark, deep], clamp(0.45 + pool, 0, 1.6))
  }
}

/** How far a point is from the nearest crack of a net whose fields are about `size` wide. */
function crackle(boardX, boardY, size) {
  const x = boardX / size + noise(boardX * 0.02, boardY * 0.02) * 0.3
  const y = boardY / size + noise(boardX * 0.02 + 60, boardY * 0.02) * 0.3
  const points = []
  for (let column = Math.floor(x) - 2; column <= Math.floor(x) + 2; column++) {
    for (let row = Math.floor(y) - 2; row <= Math.floor(y) + 2; row++) {
      const seed = column * 57 + row * 131
      points.push([column + scatter(seed) - x, row + scatter(seed + 89) - y])
    }
  }
  const nearest = points.reduce((a, b) => (Math.hypot(...b) < Math.hypot(...a) ? b : a))
  let least = 9
  for (const point of points) {
    if (point === nearest) continue
    const across = [point[0] - nearest[0], point[1] - nearest[1]]
    const middle = (point[0] + nearest[0]) * across[0] + (point[1] + nearest[1]) * across[1]
    least = Math.min(least, middle / 2 / Math.hypot(...across))
  }
  return least * size
}

import { boardLines, GRID } from './lines.mjs'
import { shade } from './materials.mjs'
import { clamp, mix, noise } from './noise.mjs'

/** White paper that drinks: pulp, long fibres, and ink that ran a little out of every line. */
export function inkedPaper({ light, dark, deep, ink }) {
  const lines = Object.values(boardLines(GRID)).flat()
  return (x, y) => {
    const pulp = noise(x * 0.009, y * 0.009) * 0.4 + noise(x * 0.06 + 4, y * 0.06) * 0.16
    const bend = noise(x * 0.013 + 9, y * 0.013) * 30
    const strand = Math.abs(noise((x + bend) * 0.055, (y - bend) * 0.055 + 60))
    const fibre =
      Math.max(0, 0.014 - strand) * 26 * Math.max(0, noise(x * 0.03 + 70, y * 0.03) + 0.1)
    const tooth = noise(x * 1.4, y * 1.4) * 0.12
    const ground = shade([light, dark, deep], clamp(0.35 + pulp + fibre + tooth, 0, 1.6))

    // The brush pressed now more, now less, and the paper took the rest.
    const distance = lines.reduce((least, line) => Math.min(least, distanceTo(line, x, y)), 9)
    const pressure =
      0.62 + noise(x * 0.021 + 21, y * 0.021) * 0.75 + noise(x * 0.7, y * 0.7 + 33) * 0.2
    const stroke = clamp((clamp(pressure, 0.3, 1.1) - distance) / 0.35 + 0.5, 0, 1)
    const halo = Math.exp(-((distance / 1.5) ** 2)) * 0.2
    return ground.map((channel, i) => mix(channel, ink[i], Math.max(stroke * 0.92, halo)))
  }
}

function distanceTo([x1, y1, x2, y2], x, y) {
  const dx = x2 - x1
  const dy = y2 - y1
  const share = clamp(((x - x1) * dx + (y - y1) * dy) / (dx * dx + dy * dy), 0, 1)
  return Math.hypot(x - x1 - share * dx, y - y1 - share * dy)
}

import { clamp, mix, noise, scatter } from './noise.mjs'

/**
 * What boards and pieces are made of. A material answers the colour at a point, in units of a board
 * that is 500 wide; grain runs downwards.
 */

/** Quarter-sawn wood: growth rings, fibres and pores. `shift` cuts another piece from the same tree. */
export function wood(look, shift = 0) {
  const { light, dark, deep, ring, ringDepth, fibre, pore, silk, wander, tone } = look
  return (boardX, y) => {
    const x = boardX + shift
    // Rings wander slowly along the length of the trunk, and some years were lean.
    const drift =
      (noise(x * 0.006 + 3.1, y * 0.0021 + 7.7) + noise(x * 0.02, y * 0.006) * 0.16) * wander
    const years = (x + drift) / ring
    const age = years + noise(years * 0.23, 11.3) * 1.9
    const season = age - Math.floor(age)
    const lateWood = season ** 2.6 * (1 - clamp((season - 0.93) / 0.07, 0, 1))
    const rings = lateWood * (0.55 + 0.75 * scatter(Math.floor(age))) * ringDepth

    const fibres =
      noise(x * 0.9, y * 0.012) * 0.6 +
      noise(x * 2.7, y * 0.035) * 0.5 +
      noise(x * 6.1, y * 0.09) * 0.35
    const pores = Math.max(0, noise(x * 4.3 + 40, y * 0.22 + 9) - 0.43) * 5
    const sheen = noise(x * 0.05 + 5, y * 0.11) * 0.5 + noise(x * 0.016, y * 0.02 + 50) * 0.9
    const trunk = noise(x * 0.0045 + 80, y * 0.0016 + 3) * tone

    const depth = 0.3 + rings + fibres * fibre + pores * pore + sheen * silk + trunk
    return shade([light, dark, deep], clamp(depth, 0, 1.6))
  }
}

/** Split stone: long shallow layers with a broken edge here and there, and a fine tooth. */
export function slate({ light, dark, deep }, shift = 0) {
  return (boardX, y) => {
    const x = boardX + shift
    const clouds = noise(x * 0.007, y * 0.01) * 0.3
    const bend = noise(x * 0.018 + 5, y * 0.012) * 26
    const grain = noise((x + bend) * 0.014, (y + x * 0.3 + bend) * 0.13) * 0.26
    const height = noise((x + bend) * 0.006 + 31, (y + bend) * 0.016 + 17) * 6
    const brokenEdge = (height - Math.floor(height)) ** 24 * 0.3
    const tooth = noise(x * 0.7, y * 1.1) * 0.16 + noise(x * 1.7, y * 2.1) * 0.16
    return shade([light, dark, deep], clamp(0.5 + clouds + grain + brokenEdge + tooth, 0, 1.6))
  }
}

/** Handmade paper: uneven pulp and single fibres. */
export function paper({ light, dark, deep }, shift = 0) {
  return (boardX, y) => {
    const x = boardX + shift
    const pulp = noise(x * 0.011, y * 0.011) * 0.45 + noise(x * 0.07 + 4, y * 0.07) * 0.2
    const bend = noise(x * 0.05, y * 0.05) * 9
    const strand = Math.abs(noise(x * 0.16 + bend * 0.3, y * 0.16 - bend * 0.2 + 60))
    const fibres = Math.max(0, 0.02 - strand) * 14 * Math.max(0, noise(x * 0.04 + 70, y * 0.04))
    const tooth = noise(x * 1.3, y * 1.3) * 0.14
    return shade([light, dark, deep], clamp(0.4 + pulp + fibres + tooth, 0, 1.6))
  }
}

/** Polished stone with soft veins. */
export function jade({ light, dark, deep }, shift = 0) {
  return (boardX, boardY) => {
    const x = boardX + shift
    const y = boardY + shift * 0.37
    const bend = noise(x * 0.03, y * 0.03) * 2 + noise(x * 0.08 + 7, y * 0.08)
    const clouds = noise(x * 0.05 + bend, y * 0.05 - bend) * 0.7
    const veins = Math.max(0, 0.16 - Math.abs(noise(x * 0.045 + bend, y * 0.06 + 40))) * 2.2
    return shade([light, dark, deep], clamp(0.45 + clouds + veins, 0, 1.6))
  }
}

/** A stone out of the river: ground smooth, but every grain still there. */
export function pebble({ light, dark, deep, fleck }, shift = 0) {
  return (boardX, boardY) => {
    const x = boardX + shift
    const y = boardY + shift * 0.37
    const clouds = noise(x * 0.04, y * 0.05) * 0.4
    const grain = noise(x * 0.9, y * 0.9) * 0.34 + noise(x * 2.1, y * 2.1 + 8) * 0.3
    const ground = shade([light, dark, deep], clamp(0.5 + clouds + grain, 0, 1.6))
    const crystal = clamp((noise(x * 1.25 + 50, y * 1.25) - 0.34) * 7, 0, 1)
    return ground.map((channel, i) => mix(channel, fleck[i], crystal * 0.5))
  }
}

export function plain(colour) {
  return () => colour
}

/** 0 is the first colour, 1 the second, 2 the third. */
export function shade([light, dark, deep], depth) {
  const [from, to, share] = depth < 1 ? [light, dark, depth] : [dark, deep, depth - 1]
  return from.map((channel, i) => mix(channel, to[i], share))
}

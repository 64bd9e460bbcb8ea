/** Characters as paths, from the outlines in glyphs.json. */

/**
 * A character centred on the origin and one unit long from corner to corner. `bend` moves every point of
 * the outline, so that one font stands for many hands.
 */
export function characterPath(outline, bend = (x, y) => [x, y]) {
  // Bending comes before measuring, so a bent character is still centred and of unit size.
  const commands = readOutline(outline).map(({ name, points }) => ({
    name,
    points: points.map(([x, y]) => bend(x / 500, y / 500)),
  }))
  const points = commands.flatMap((command) => command.points)
  const [left, right] = rangeOf(points.map(([x]) => x))
  const [top, bottom] = rangeOf(points.map(([, y]) => y))
  // The box also encloses the control points of curves, so it can be larger than the visible
  // shape. A box of 3 by 4 has size 5 and becomes 0.6 by 0.8.
  const size = Math.hypot(right - left, bottom - top)
  const path = new Path2D()
  for (const command of commands) {
    const numbers = command.points.flatMap(([x, y]) => [
      (x - (left + right) / 2) / size,
      (y - (top + bottom) / 2) / size,
    ])
    if (command.name === 'm') path.moveTo(...numbers)
    if (command.name === 'l') path.lineTo(...numbers)
    if (command.name === 'q') path.quadraticCurveTo(...numbers)
    if (command.name === 'c') path.bezierCurveTo(...numbers)
    if (command.name === 'z') path.closePath()
  }
  return path
}

/**
 * Turns relative steps into absolute points. All points of one command count from where the
 * previous command ended: "m10 20l5-3" gives 10, 20 and then 15, 17.
 */
function readOutline(outline) {
  let at = [0, 0]
  let start = at
  return [...outline.matchAll(/([mlqcz])([^mlqcz]*)/g)].map(([, name, text]) => {
    const steps = text.match(/-?\d+/g)?.map(Number) ?? []
    const points = []
    for (let i = 0; i < steps.length; i += 2) points.push([at[0] + steps[i], at[1] + steps[i + 1]])
    // Closing returns to the start of the contour, from which the next relative command counts.
    at = name === 'z' ? start : points.at(-1)
    if (name === 'm') start = at
    return { name, points }
  })
}

function rangeOf(values) {
  let [least, most] = [Infinity, -Infinity]
  for (const value of values) {
    least = Math.min(least, value)
    most = Math.max(most, value)
  }
  return [least, most]
}

/** Leans, widens and waves the strokes. */
export function randomBend(chance, strength) {
  // All chances are taken here, once, so the returned function bends every character of a set
  // alike.
  const slant = chance.around(0.25 * strength)
  const turn = chance.around(0.12 * strength)
  const width = 1 + chance.around(0.3 * strength)
  const waves = Array.from({ length: 4 }, () => ({
    x: chance.between(-9, 9),
    y: chance.between(-9, 9),
    phase: chance.between(0, 7),
    depth: chance.around(0.035 * strength),
  }))
  return (x, y) => {
    // The first two waves shift x and the last two shift y.
    const heights = waves.map((wave) => wave.depth * Math.sin(wave.x * x + wave.y * y + wave.phase))
    return [width * x + slant * y + heights[0] + heights[1], y + turn * x + heights[2] + heights[3]]
  }
}

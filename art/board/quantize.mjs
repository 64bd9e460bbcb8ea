const COLOURS = 256
const CHANNELS = [0, 1, 2, 3]

/**
 * Brings a picture down to 256 colours for a file a third as large: halves the group of colours that
 * is spread widest until there are enough groups, and takes the mean of each.
 * @param {Uint8Array} rgba
 */
export function quantize(rgba) {
  const colours = countColours(rgba)
  const groups = [describe(colours)]
  while (groups.length < COLOURS) {
    const widest = groups.reduce((best, group) => (group.spread > best.spread ? group : best))
    if (widest.spread === 0) break
    groups.splice(groups.indexOf(widest), 1, ...split(widest))
  }

  const groupOf = new Map(
    groups.flatMap(({ colours: members }, index) => members.map(({ key }) => [key, index])),
  )
  const indexes = new Uint8Array(rgba.length / 4)
  for (let pixel = 0; pixel < indexes.length; pixel++)
    indexes[pixel] = groupOf.get(keyAt(rgba, pixel))
  return { palette: groups.map(({ mean }) => mean.map(Math.round)), indexes }
}

function countColours(rgba) {
  const counts = new Map()
  for (let pixel = 0; pixel < rgba.length / 4; pixel++) {
    const key = keyAt(rgba, pixel)
    counts.set(key, (counts.get(key) ?? 0) + 1)
  }
  return [...counts].map(([key, count]) => ({
    key,
    count,
    channels: [(key >>> 24) & 255, (key >>> 16) & 255, (key >>> 8) & 255, key & 255],
  }))
}

/** The colour of what can't be seen doesn't count. */
function keyAt(rgba, pixel) {
  const [red, green, blue, alpha] = rgba.subarray(pixel * 4, pixel * 4 + 4)
  return alpha === 0 ? 0 : ((red << 24) | (green << 16) | (blue << 8) | alpha) >>> 0
}

function describe(colours) {
  const total = colours.reduce((sum, { count }) => sum + count, 0)
  const mean = CHANNELS.map(
    (channel) =>
      colours.reduce((sum, { count, channels }) => sum + count * channels[channel], 0) / total,
  )
  const spreads = CHANNELS.map((channel) =>
    colours.reduce(
      (sum, { count, channels }) => sum + count * (channels[channel] - mean[channel]) ** 2,
      0,
    ),
  )
  const spread = Math.max(...spreads)
  return { colours, mean, spread, channel: spreads.indexOf(spread) }
}

function split({ colours, mean, channel }) {
  const isBelow = ({ channels }) => channels[channel] < mean[channel]
  return [describe(colours.filter(isBelow)), describe(colours.filter((colour) => !isBelow(colour)))]
}

/** Photographs a drawn sheet: seen at an angle, in uneven light, a little grainy. */

/** The coefficients that take each of four points to its partner. */
export function homography(from, to) {
  const rows = from.flatMap(([x, y], i) => {
    const [u, v] = to[i]
    return [
      [x, y, 1, 0, 0, 0, -u * x, -u * y, u],
      [0, 0, 0, x, y, 1, -v * x, -v * y, v],
    ]
  })
  for (let column = 0; column < 8; column++) {
    let pivot = column
    for (let row = column; row < 8; row++) {
      if (Math.abs(rows[row][column]) > Math.abs(rows[pivot][column])) pivot = row
    }
    ;[rows[column], rows[pivot]] = [rows[pivot], rows[column]]
    for (let row = 0; row < 8; row++) {
      if (row === column) continue
      const share = rows[row][column] / rows[column][column]
      for (let i = column; i < 9; i++) rows[row][i] -= share * rows[column][i]
    }
  }
  return [...rows.map((row, i) => row[8] / row[i]), 1]
}

/**
 * Where a lens that bends straight lines sees each point of a picture, which has its middle where it was. `bend` is
 * how much further out a corner of the picture seems to be.
 */
export function lensOf({ width, height }, bend) {
  const [middleX, middleY] = [width / 2, height / 2]
  const reach = middleX ** 2 + middleY ** 2
  const straighten = (x, y) => 1 + (bend * ((x - middleX) ** 2 + (y - middleY) ** 2)) / reach
  const see = ([x, y]) => {
    let [seenX, seenY] = [x, y]
    for (let step = 0; step < 8; step++) {
      const factor = straighten(seenX, seenY)
      seenX = middleX + (x - middleX) / factor
      seenY = middleY + (y - middleY) / factor
    }
    return [seenX, seenY]
  }
  return { middleX, middleY, straighten, see }
}

/** Draws over `target` what `back` finds of it in the sheet, and lays grain over all. */
export function develop(sheet, target, { back, lens, grainDepth }, chance) {
  const [a, b, c, d, e, f, g, h, i] = back
  const { middleX, middleY, straighten } = lens
  const { width, height, data } = sheet
  const pixels = target.data
  const grain = Float32Array.from({ length: 4099 }, () => chance.around(2 * grainDepth))
  let at = 0
  for (let y = 0; y < target.height; y++) {
    for (let x = 0; x < target.width; x++, at += 4) {
      const factor = straighten(x, y)
      const straightX = middleX + (x - middleX) * factor
      const straightY = middleY + (y - middleY) * factor
      const depth = g * straightX + h * straightY + i
      const sheetX = (a * straightX + b * straightY + c) / depth
      const sheetY = (d * straightX + e * straightY + f) / depth
      const noise = grain[(at * 31) % 4099]
      // Behind the horizon a depth has the other sign.
      const isOnSheet =
        depth * i > 0 && sheetX >= 0 && sheetY >= 0 && sheetX < width - 1 && sheetY < height - 1
      if (!isOnSheet) {
        for (let colour = 0; colour < 3; colour++) pixels[at + colour] += noise
        continue
      }
      const from = 4 * ((sheetY | 0) * width + (sheetX | 0))
      const [right, down] = [sheetX % 1, sheetY % 1]
      for (let colour = 0; colour < 3; colour++) {
        const above = data[from + colour] * (1 - right) + data[from + colour + 4] * right
        const below =
          data[from + colour + 4 * width] * (1 - right) +
          data[from + colour + 4 * width + 4] * right
        pixels[at + colour] = above * (1 - down) + below * down + noise
      }
    }
  }
}

/**
 * What is drawn on few pixels and then enlarged has soft edges, and is there much sooner than a filter's. `pixel`
 * is the length of one in the pen's own measure.
 */
export function drawSoftly(pen, [left, top, right, bottom], pixel, draw) {
  const [width, height] = [Math.ceil((right - left) / pixel), Math.ceil((bottom - top) / pixel)]
  const canvas = new OffscreenCanvas(width, height)
  const softPen = canvas.getContext('2d')
  softPen.scale(1 / pixel, 1 / pixel)
  softPen.translate(-left, -top)
  draw(softPen)
  pen.imageSmoothingQuality = 'high'
  pen.drawImage(canvas, left, top, width * pixel, height * pixel)
}

export function drawLight(pen, width, height, chance) {
  pen.save()
  pen.globalCompositeOperation = 'multiply'
  const angle = chance.between(0, 7)
  const [x, y] = [Math.cos(angle) * width, Math.sin(angle) * height]
  const slope = pen.createLinearGradient(
    width / 2 - x / 2,
    height / 2 - y / 2,
    width / 2 + x / 2,
    height / 2 + y / 2,
  )
  const warmth = chance.between(-12, 30)
  const tone = (light) =>
    `rgb(${255 * light} ${(255 - warmth / 2) * light} ${(255 - warmth) * light})`
  slope.addColorStop(0, tone(1))
  slope.addColorStop(1, tone(chance.between(0.4, 1)))
  pen.fillStyle = slope
  pen.fillRect(0, 0, width, height)
  if (chance.happens(0.6)) {
    const softness = width * chance.between(0.005, 0.06)
    drawSoftly(pen, [0, 0, width, height], softness, (soft) =>
      drawShadow(soft, width, height, chance),
    )
  }
  pen.restore()
  if (chance.happens(0.25)) drawReflection(pen, width, height, chance)
}

/** Of a lamp or a window, in varnish or foil. */
function drawReflection(pen, width, height, chance) {
  const [x, y] = [chance.between(0, width), chance.between(0, height)]
  const size = Math.max(width, height) * chance.between(0.05, 0.4)
  const light = pen.createRadialGradient(0, 0, size * chance.between(0, 0.6), 0, 0, size)
  light.addColorStop(0, `rgb(255 255 250 / ${chance.between(0.15, 0.75)})`)
  light.addColorStop(1, 'rgb(255 255 250 / 0)')
  pen.save()
  pen.translate(x, y)
  pen.rotate(chance.between(0, 7))
  pen.scale(1, chance.between(0.15, 1))
  pen.fillStyle = light
  pen.fillRect(-size, -size, 2 * size, 2 * size)
  pen.restore()
}

/** Of a hand, a phone or a window's frame. */
function drawShadow(pen, width, height, chance) {
  pen.fillStyle = `rgb(40 40 60 / ${chance.between(0.15, 0.55)})`
  pen.translate(chance.between(0, width), chance.between(0, height))
  pen.rotate(chance.between(0, 7))
  pen.fillRect(0, -height, width * chance.between(0.15, 1.5), 2 * height)
}

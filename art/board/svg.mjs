/** Coordinates to a hundredth keep the drawings short. */
export function round(value) {
  return String(Math.round(value * 100) / 100)
}

export function dataUrl(png) {
  return `data:image/png;base64,${png.toString('base64')}`
}

/** A character whose black part is centred on (x, y). `paint` holds attributes of its own. */
export function character({ d, box: [left, top, right, bottom], paint = '' }, x, y, scale) {
  const shiftX = round(x - ((left + right) / 2) * scale)
  const shiftY = round(y - ((top + bottom) / 2) * scale)
  return `<path d="${d}" ${paint} transform="translate(${shiftX} ${shiftY}) scale(${scale.toFixed(5)})"/>`
}

/** Ideographs and what follows them are as wide as they are high. */
const FIRST_WIDE_CODE = 11904
const NARROW_WIDTH = 0.62

let pen: CanvasRenderingContext2D | null | undefined

export function measureTextWidth(text: string, size: number, family: string): number {
  pen ??= document.createElement('canvas').getContext('2d')
  if (!pen) return estimateWidth(text, size)
  pen.font = `${size}px ${family || 'sans-serif'}`
  return pen.measureText(text).width
}

function estimateWidth(text: string, size: number): number {
  return Array.from(text).reduce(
    (width, char) =>
      width + (char > String.fromCharCode(FIRST_WIDE_CODE) ? size : NARROW_WIDTH * size),
    0,
  )
}

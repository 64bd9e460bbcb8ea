/** Ideographs and what follows them are as wide as they are high. */
const LAST_NARROW_CODE = 11904
const NARROW_WIDTH = 0.62

/**
 * Shared by all calls, so that one canvas serves every measurement. Undefined until the first
 * call; null when there is no 2D context, and then widths are estimated.
 */
let pen: CanvasRenderingContext2D | null | undefined

export function measureTextWidth(text: string, size: number, family: string): number {
  pen ??= document.createElement('canvas').getContext('2d')
  if (!pen) return estimateWidth(text, size)
  pen.font = `${size}px ${family || 'sans-serif'}`
  return pen.measureText(text).width
}

function estimateWidth(text: string, size: number): number {
  // `Array.from` walks by code point, so a surrogate pair counts as one wide character.
  const widths = Array.from(text, (char) =>
    char.charCodeAt(0) > LAST_NARROW_CODE ? size : NARROW_WIDTH * size,
  )
  return widths.reduce((sum, width) => sum + width, 0)
}

import { quantize } from 'gifenc'

type Color = readonly [red: number, green: number, blue: number]

/** A colour table has a power of two of places. */
const PLACES = 128

/** Colours of the page, and the last ten of boards and pieces. */
export const GIF_PALETTE: readonly Color[] = `
  000000 800000 008000 808000 000080 800080 008080 C0C0C0 808080 FF0000 00FF00 FFFF00 0000FF FF00FF
  00FFFF FFFFFF 000000 333333 666666 999999 CCCCCC FF0000 FF6666 FF9999 FFCCCC 00FF00 66FF66 99FF99
  CCFFCC 0000FF 6666FF 9999FF CCCCFF FFFF00 FFFF66 FFFF99 FFFFCC FF00FF FF66FF FF99FF FFCCFF 00FFFF
  66FFFF 99FFFF CCFFFF 800000 808000 008000 800080 008080 000080 808080 C0C0C0 FFA500 FFD700 8A2BE2
  4B0082 00BFFF 7CFC00 2E8B57 D2691E E2B080 8D6641 A8101B BC0B1B 2D2D2D 1A1816 9D7857 70563F`
  .trim()
  .split(/\s+/)
  .map((text) => {
    const value = Number.parseInt(text, 16)
    return [value >> 16, (value >> 8) & 255, value & 255]
  })

/** The second black, which no pixel takes: its place stands for what is as it was in the frame before. */
export const UNCHANGED = GIF_PALETTE.findLastIndex((color) => color.every((part) => part === 0))

/** The other places go to wood and pieces as the first frame shows them, or mixed colours would speckle them. */
export function paletteFor(firstFrame: Uint8ClampedArray<ArrayBuffer>): readonly Color[] {
  return [...GIF_PALETTE, ...quantize(firstFrame, PLACES - GIF_PALETTE.length, { useSqrt: false })]
}

/** Bits of each part of a colour that tell the nearest one. */
const BITS = 6
const DROPPED = 8 - BITS
const UNKNOWN = 255

/** Answers which colour of the palette is nearest, and remembers it for all that look the same. */
export function createNearestColor(
  palette: readonly Color[],
): (red: number, green: number, blue: number) => number {
  const known = new Uint8Array(1 << (3 * BITS)).fill(UNKNOWN)
  return (red, green, blue) => {
    const key = ((red >> DROPPED) << (2 * BITS)) | ((green >> DROPPED) << BITS) | (blue >> DROPPED)
    if (known[key] === UNKNOWN) known[key] = findNearest(palette, red, green, blue)
    return known[key]
  }
}

function findNearest(palette: readonly Color[], red: number, green: number, blue: number): number {
  let nearest = 0
  let least = Infinity
  for (const [index, color] of palette.entries()) {
    const distance = (color[0] - red) ** 2 + (color[1] - green) ** 2 + (color[2] - blue) ** 2
    if (distance >= least) continue
    least = distance
    nearest = index
  }
  return nearest
}

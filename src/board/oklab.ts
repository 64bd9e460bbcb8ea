/*
 * Converts colours between 8-bit sRGB and Oklab. On the way in, channels are made linear, mixed
 * into three cone-like responses, cube-rooted and mixed again; the way back undoes these steps in
 * reverse order. A result outside the sRGB range is pulled towards grey before it is rounded to
 * whole channels.
 */
import { clamp } from '@/core/numbers'

/** Red, green and blue, 0 to 255. */
export type Rgb = [red: number, green: number, blue: number]

/** A colour in a space where equal steps look equal: lightness, green to red, blue to yellow. */
export interface Oklab {
  L: number
  a: number
  b: number
}

/**
 * Absorbs the small errors of the matrices, so that a colour on the edge of the range needn't lose
 * chroma.
 */
const GAMUT_TOLERANCE = 0.0001
const CHROMA_STEPS = 20

export function rgbToOklab([red, green, blue]: Rgb): Oklab {
  const r = toLinear(red / 255)
  const g = toLinear(green / 255)
  const b = toLinear(blue / 255)
  const l = Math.cbrt(0.4122214708 * r + 0.5363325363 * g + 0.0514459929 * b)
  const m = Math.cbrt(0.2119034982 * r + 0.6806995451 * g + 0.1073969566 * b)
  const s = Math.cbrt(0.0883024619 * r + 0.2817188376 * g + 0.6299787005 * b)
  return {
    L: 0.2104542553 * l + 0.793617785 * m - 0.0040720468 * s,
    a: 1.9779984951 * l - 2.428592205 * m + 0.4505937099 * s,
    b: 0.0259040371 * l + 0.7827717662 * m - 0.808675766 * s,
  }
}

/** A colour that no screen shows keeps its lightness and hue and loses as much colour as it must. */
export function oklabToRgb({ L, a, b }: Oklab): Rgb {
  const lightness = clamp(L, 0, 1)
  const faded = (share: number) => toSrgb({ L: lightness, a: a * share, b: b * share })
  let share = 1
  if (!isShown(faded(1))) {
    // The search keeps `share` at a chroma that can be shown and `tooMuch` at one that can't. It
    // starts from grey, tries 0.5, then 0.25 or 0.75, and after 20 halvings is within a millionth.
    let tooMuch = 1
    share = 0
    for (let step = 0; step < CHROMA_STEPS; step++) {
      const middle = (share + tooMuch) / 2
      if (isShown(faded(middle))) share = middle
      else tooMuch = middle
    }
  }
  const [red, green, blue] = faded(share).map((channel) => clamp(Math.round(channel * 255), 0, 255))
  return [red, green, blue]
}

function toSrgb({ L, a, b }: Oklab): number[] {
  const l = (L + 0.3963377774 * a + 0.2158037573 * b) ** 3
  const m = (L - 0.1055613458 * a - 0.0638541728 * b) ** 3
  const s = (L - 0.0894841775 * a - 1.291485548 * b) ** 3
  return [
    4.0767416621 * l - 3.3077115913 * m + 0.2309699292 * s,
    -1.2684380046 * l + 2.6097574011 * m - 0.3413193965 * s,
    -0.0041960863 * l - 0.7034186147 * m + 1.707614701 * s,
  ].map(toEncoded)
}

function isShown(channels: number[]): boolean {
  return channels.every((value) => value >= -GAMUT_TOLERANCE && value <= 1 + GAMUT_TOLERANCE)
}

function toLinear(encoded: number): number {
  return encoded <= 0.04045 ? encoded / 12.92 : ((encoded + 0.055) / 1.055) ** 2.4
}

function toEncoded(linear: number): number {
  // Negative channels of colours out of range take the straight branch; a fractional power would
  // make them NaN.
  return linear <= 0.0031308 ? linear * 12.92 : 1.055 * linear ** (1 / 2.4) - 0.055
}

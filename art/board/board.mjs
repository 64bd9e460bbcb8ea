import { boardLines, OFFSET, snap } from './lines.mjs'
import { materialPng } from './png.mjs'
import { character, dataUrl } from './svg.mjs'

export const BOARD_WIDTH = 500
export const BOARD_HEIGHT = 550

/** Finer than the finished picture, so that fine grain melts together and doesn't flicker. */
const MATERIAL_SCALE = 3

/** Where cannons and pawns start. */
const START_MARKS = [
  ...[2, 7].flatMap((row) => [1, 7].map((file) => [file, row])),
  ...[3, 6].flatMap((row) => [0, 2, 4, 6, 8].map((file) => [file, row])),
]
const RIVER = [
  ['楚', 1],
  ['河', 3],
  ['漢', 5],
  ['界', 7],
]

/** Of the slab, seen a little from below and from the right, as those of the pieces are. */
const SIDE = { right: 1, bottom: 2 }
const CORNER = 7

/** A slab with round corners. It ends before its picture, so that the grid lies in its middle. */
export function boardSvg(look, glyphs, random) {
  const material = materialPng(look.material, BOARD_WIDTH, BOARD_HEIGHT, MATERIAL_SCALE, random)
  const width = 2 * OFFSET + 8 * look.grid - SIDE.right
  const height = BOARD_HEIGHT - SIDE.bottom
  const plate = (attributes) =>
    `<rect width="${width}" height="${height}" rx="${CORNER}" ${attributes}/>`
  const rim = `<rect x=".5" y=".5" width="${width - 1}" height="${height - 1}" rx="${CORNER - 0.5}" fill="none" stroke="url(#rim)"/>`
  return drawing(
    look,
    glyphs,
    `<defs>
  <linearGradient id="light" x1="0" y1="0" x2=".75" y2="1">
    <stop offset="0" stop-color="#fff8e8" stop-opacity="${look.light}"/>
    <stop offset=".5" stop-color="#fff8e8" stop-opacity="0"/>
    <stop offset="1" stop-color="${look.shadow}" stop-opacity="${look.shade}"/>
  </linearGradient>
  <linearGradient id="rim" x1="0" y1="0" x2="1" y2="1">
    <stop offset="0" stop-color="#fffaf0" stop-opacity="${look.rim}"/>
    <stop offset="1" stop-color="#fffaf0" stop-opacity="${look.rim * 0.5}"/>
  </linearGradient>
  <clipPath id="face">${plate('')}</clipPath>
  <clipPath id="side">${plate(`transform="translate(${SIDE.right} ${SIDE.bottom})"`)}</clipPath>
  <image id="material" href="${dataUrl(material)}" width="${BOARD_WIDTH}" height="${BOARD_HEIGHT}"/>
</defs>
<g clip-path="url(#side)">
  <use href="#material"/>
  <path d="M0 0H${BOARD_WIDTH}V${BOARD_HEIGHT}H0Z" fill="${look.shadow}" opacity="${look.side}"/>
</g>
<use href="#material" clip-path="url(#face)"/>
${plate('fill="url(#light)"')}
${rim}`,
  )
}

/** One colour from edge to edge, for animations: grain would only cost there, and nothing may be transparent. */
export function plainBoardSvg(look, glyphs) {
  const ground = `<path d="M0 0H${BOARD_WIDTH}V${BOARD_HEIGHT}H0Z" fill="rgb(${look.plainColour})"/>`
  return drawing(look, glyphs, ground)
}

function drawing(look, glyphs, ground) {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${BOARD_WIDTH} ${BOARD_HEIGHT}">
${ground}
<filter id="cut" x="-5%" y="-5%" width="110%" height="110%" color-interpolation-filters="sRGB">
  <feOffset in="SourceAlpha" dx=".5" dy=".5" result="moved"/>
  <feFlood flood-color="${look.edge}" flood-opacity="${look.edgeOpacity}"/>
  <feComposite in2="moved" operator="in"/>
  <feComposite in2="SourceAlpha" operator="out" result="edge"/>
  <feMerge><feMergeNode in="edge"/><feMergeNode in="SourceGraphic"/></feMerge>
</filter>
<g fill="none" stroke="${look.ink}" stroke-linecap="square" filter="url(#cut)">
  ${lines(look)}
  <g fill="${look.ink}" stroke="none" opacity="${look.riverOpacity}">${river(look, glyphs)}</g>
</g>
</svg>`
}

function lines({ grid, line, border }) {
  const { inner, palaces, border: frame } = boardLines(grid)
  const at = (index) => snap(OFFSET + grid * index)
  const marks = START_MARKS.map(([file, row]) => corners(file, at(file), at(row)))
  return `<path d="${pathOf(inner)}${marks.join('')}" stroke-width="${line}"/>
  <path d="${pathOf(palaces)}" stroke-width="${line * 0.9}"/>
  <path d="${pathOf(frame)}" stroke-width="${border}"/>`
}

function pathOf(segments) {
  return segments.map(([x1, y1, x2, y2]) => `M${x1} ${y1}L${x2} ${y2}`).join('')
}

/** Four small angles round a point; the outer files have room for their inner half only. */
function corners(file, x, y) {
  const gap = 4.5
  const length = 8.5
  const sides = [-1, 1].filter((side) => file + side >= 0 && file + side <= 8)
  return sides
    .flatMap((right) => [-1, 1].map((below) => [right, below]))
    .map(([right, below]) => {
      const innerX = x + right * gap
      const innerY = y + below * gap
      return `M${innerX + right * length} ${innerY}H${innerX}V${innerY + below * length}`
    })
    .join('')
}

function river({ grid, riverSize }, glyphs) {
  return RIVER.map(([name, file]) =>
    character(glyphs[name], OFFSET + grid * file, OFFSET + grid * 4.5, riverSize / 1000),
  ).join('')
}

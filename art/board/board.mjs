import { materialPng } from './png.mjs'
import { character, dataUrl } from './svg.mjs'

export const BOARD_WIDTH = 500
export const BOARD_HEIGHT = 550
const OFFSET = 33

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
const SIDE = { right: 2, bottom: 4 }

export function boardSvg(look, material, glyphs, random) {
  const texture = materialPng(material, BOARD_WIDTH, BOARD_HEIGHT, MATERIAL_SCALE, random)
  const right = BOARD_WIDTH - SIDE.right
  const bottom = BOARD_HEIGHT - SIDE.bottom
  const top = `M0 0H${right}V${bottom}H0Z`
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${BOARD_WIDTH} ${BOARD_HEIGHT}">
<defs>
  <linearGradient id="light" x1="0" y1="0" x2=".75" y2="1">
    <stop offset="0" stop-color="#fff8e8" stop-opacity="${look.light}"/>
    <stop offset=".5" stop-color="#fff8e8" stop-opacity="0"/>
    <stop offset="1" stop-color="${look.shadow}" stop-opacity="${look.shade}"/>
  </linearGradient>
  <filter id="cut" x="-5%" y="-5%" width="110%" height="110%" color-interpolation-filters="sRGB">
    <feOffset in="SourceAlpha" dx=".5" dy=".5" result="moved"/>
    <feFlood flood-color="${look.edge}" flood-opacity="${look.edgeOpacity}"/>
    <feComposite in2="moved" operator="in"/>
    <feComposite in2="SourceAlpha" operator="out" result="edge"/>
    <feMerge><feMergeNode in="edge"/><feMergeNode in="SourceGraphic"/></feMerge>
  </filter>
</defs>
<image href="${dataUrl(texture)}" width="${BOARD_WIDTH}" height="${BOARD_HEIGHT}"/>
<path d="${top}" fill="url(#light)"/>
<path d="M${right} 0H${BOARD_WIDTH}V${BOARD_HEIGHT}L${right} ${bottom}Z" fill="${look.shadow}" opacity="${look.sideRight}"/>
<path d="M0 ${bottom}H${right}L${BOARD_WIDTH} ${BOARD_HEIGHT}H0Z" fill="${look.shadow}" opacity="${look.sideBottom}"/>
<path d="M.5 ${bottom}V.5H${right}" fill="none" stroke="#fffaf0" stroke-opacity="${look.rim}"/>
<path d="M${right - 0.5} 0V${bottom - 0.5}H0" fill="none" stroke="#fffaf0" stroke-opacity="${look.rim * 0.6}"/>
<g fill="none" stroke="${look.ink}" stroke-linecap="square" filter="url(#cut)">
  ${lines(look)}
  <g fill="${look.ink}" stroke="none" opacity="${look.riverOpacity}">${river(look, glyphs)}</g>
</g>
</svg>`
}

function lines({ grid, line, border }) {
  const at = (index) => snap(OFFSET + grid * index)
  const move = (file, row) => `M${at(file)} ${at(row)}`
  const ranks = Array.from({ length: 8 }, (_, row) => `${move(0, row + 1)}H${at(8)}`)
  const files = Array.from({ length: 7 }, (_, file) =>
    [0, 5].map((row) => `${move(file + 1, row)}V${at(row + 4)}`).join(''),
  )
  const palaces = [0, 7].map((row) =>
    [
      [3, 5],
      [5, 3],
    ]
      .map(([from, to]) => `${move(from, row)}L${at(to)} ${at(row + 2)}`)
      .join(''),
  )
  return `<path d="${[...ranks, ...files].join('')}" stroke-width="${line}"/>
  <path d="${palaces.join('')}" stroke-width="${line * 0.9}"/>
  <path d="${START_MARKS.map(([file, row]) => corners(file, at(file), at(row))).join('')}" stroke-width="${line}"/>
  <path d="${move(0, 0)}H${at(8)}V${at(9)}H${at(0)}Z" stroke-width="${border}"/>`
}

/** Lines that fall on whole pixels are all equally sharp. */
function snap(position) {
  return Math.round(position * 2) / 2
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

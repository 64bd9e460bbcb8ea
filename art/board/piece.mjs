/*
 * Composes one piece as SVG text. The material is sampled into a picture that is embedded as a
 * data URL, then shadows, side, face and engraving are stacked in that order, each covering part
 * of the one before. The look supplies proportions, colours and opacities, while the glyph's own
 * measurements decide how large it is drawn.
 */
import { materialPng } from './png.mjs'
import { character, dataUrl, round } from './svg.mjs'

/**
 * Fixed insets and stroke widths below are in these units too, so another size would change the
 * proportions of a piece.
 */
const SIZE = 200
/** Pixels of material to a unit of the drawing, and its units to one of the board's. */
const MATERIAL_SCALE = 1.5
/**
 * The whole drawing spans 200 * 0.42 = 84 units of material. Shifts 137 apart therefore cut strips
 * that don't overlap.
 */
const MATERIAL_ZOOM = 0.42

/** Part of the radius. A board that covers pieces by itself paints over the face this far. */
const MAX_REACH = 0.78

/**
 * A round piece, lit from the upper left: soft shadow, side, face, and the character cut into it.
 * Without a glyph the piece lies face down.
 */
export function pieceSvg(look, material, glyph, random) {
  const { ink } = look
  const x = SIZE / 2
  const y = SIZE / 2
  const r = SIZE * look.radius
  const zoomed = (left, top) => material(left * MATERIAL_ZOOM, top * MATERIAL_ZOOM)
  const texture = materialPng(zoomed, SIZE, SIZE, MATERIAL_SCALE, random)
  // Centred on the piece unless an offset is given, which the two shadows use.
  const circle = (radius, attributes, [right, down] = [0, 0]) =>
    `<circle cx="${round(x + right)}" cy="${round(y + down)}" r="${round(radius)}" ${attributes}/>`
  // In drawing units, so that rim and light share one axis whatever shape they fill. At r = 90 it
  // runs from (35.2, 28) to (164.8, 172).
  const slope = `gradientUnits="userSpaceOnUse" x1="${round(x - r * 0.72)}" y1="${round(y - r * 0.8)}" x2="${round(x + r * 0.72)}" y2="${round(y + r * 0.8)}"`

  // The svg tag has to come first: `render` in draw.mjs puts width and height before the first
  // closing bracket. The side is a line from the centre with round ends and the width of the
  // piece, hence the face's outline swept along `look.side`. In the cut filter, light is kept just
  // outside the strokes at the lower right, and shade just inside them at the upper left.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${SIZE} ${SIZE}">
<defs>
  <clipPath id="face">${circle(r, '')}</clipPath>
  ${blur('soft', 5)}${blur('contact', 1.6)}${blur('bevel', 2.2)}
  <linearGradient id="rim" ${slope}>
    <stop offset="0" stop-color="#fffaf0" stop-opacity="${look.rim}"/>
    <stop offset=".38" stop-color="#fffaf0" stop-opacity="${round(look.rim * 0.12)}"/>
    <stop offset=".6" stop-color="${look.shadow}" stop-opacity="${round(look.rimShade * 0.2)}"/>
    <stop offset="1" stop-color="${look.shadow}" stop-opacity="${look.rimShade}"/>
  </linearGradient>
  <linearGradient id="light" ${slope}>
    <stop offset="0" stop-color="#fff" stop-opacity="${look.light}"/>
    <stop offset=".5" stop-color="#fff" stop-opacity="0"/>
    <stop offset="1" stop-color="${look.shadow}" stop-opacity="${look.shade}"/>
  </linearGradient>
  <filter id="cut" x="-10%" y="-10%" width="120%" height="120%" color-interpolation-filters="sRGB">
    <feOffset in="SourceAlpha" dx="1.1" dy="1.3"/><feGaussianBlur stdDeviation=".55" result="far"/>
    <feFlood flood-color="#fffaf0" flood-opacity="${look.cutLight}"/>
    <feComposite in2="far" operator="in"/>
    <feComposite in2="SourceAlpha" operator="out" result="farWall"/>
    <feComponentTransfer in="SourceAlpha"><feFuncA type="table" tableValues="1 0"/></feComponentTransfer>
    <feOffset dx="1.5" dy="1.8"/><feGaussianBlur stdDeviation="1.1" result="near"/>
    <feFlood flood-color="${look.deep}" flood-opacity="${look.cutShade}"/>
    <feComposite in2="near" operator="in"/>
    <feComposite in2="SourceAlpha" operator="in" result="nearWall"/>
    <feMerge><feMergeNode in="farWall"/><feMergeNode in="SourceGraphic"/><feMergeNode in="nearWall"/></feMerge>
  </filter>
</defs>
${circle(r - 3, `fill="${look.shadow}" opacity="${look.softShadow}" filter="url(#soft)"`, [look.side[0] + 4, look.side[1] + 4])}
${circle(r - 0.6, `fill="${look.shadow}" opacity="${look.contactShadow}" filter="url(#contact)"`, [look.side[0] + 1.5, look.side[1] + 1.5])}
<path d="M${round(x)} ${round(y)}l${look.side.join(' ')}" stroke="${look.sideColour}" stroke-width="${round(2 * r)}" stroke-linecap="round"/>
<g clip-path="url(#face)">
  <image href="${dataUrl(texture)}" width="${SIZE}" height="${SIZE}"/>
  ${circle(r, 'fill="url(#light)"')}
  ${circle(r - 2.2, 'fill="none" stroke="url(#rim)" stroke-width="7" filter="url(#bevel)"')}
  ${circle(r - 0.5, `fill="none" stroke="${look.shadow}" stroke-opacity="${look.outline}"`)}
</g>
<g fill="${ink}" stroke="${ink}" stroke-linejoin="round" filter="url(#cut)">
  ${look.rings.map(([radius, width]) => circle(r * radius, `fill="none" stroke-width="${width}"`)).join('')}
  ${glyph ? face(look, glyph, x, y, r) : back(circle, r)}
</g>
</svg>`
}

/**
 * The margin of 20% leaves room for the blur to fade: about 35 units on a circle 174 wide, against
 * a largest deviation of 5.
 */
function blur(id, deviation) {
  return `<filter id="${id}" x="-20%" y="-20%" width="140%" height="140%"><feGaussianBlur stdDeviation="${deviation}"/></filter>`
}

/** Broad and tall characters are held to the same optical size, and none comes near the rim. */
function face({ size, weight }, glyph, x, y, r) {
  const [left, top, right, bottom] = glyph.box
  // The diagonal of the box becomes `size` radii long. With size 1.8, r = 90 and a box of 600 by
  // 800, that is 162 / 1000 = 0.162.
  const optical = (size * r) / Math.hypot(right - left, bottom - top)
  // If that glyph has a reach of 500, the limit is 70.2 / 500 = 0.1404 and wins over 0.162.
  const scale = Math.min(optical, (MAX_REACH * r) / glyph.reach)
  // Divided by the scale, so that the stroke keeps its weight however much the glyph shrinks.
  return `<g stroke-width="${round(weight / scale)}">${character(glyph, x, y, scale)}</g>`
}

function back(circle, r) {
  // The ring inherits its stroke colour and the dot its fill from the group around them. At r = 90
  // their radii are 45 and 14.4.
  return circle(r * 0.5, 'fill="none" stroke-width="3"') + circle(r * 0.16, 'stroke="none"')
}

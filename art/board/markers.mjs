/** What the board lays over a point or beside a player; each fills a box as wide as a piece. */

const WHITE = '#fffdf5'
const DARK = '#3a200a'
const BLUE = '#1576d8'
const SEAL = '#b3301f'

export const MARKERS = {
  from: svg(print(WHITE, DARK)),
  to: svg(brackets(WHITE, DARK, 0.4)),
  selection: svg(brackets('#1989fa', '#fff', 0.85)),
  path_go: svg(disc(13.5, 'fill="#fff" fill-opacity=".92"') + disc(10, `fill="${BLUE}"`)),
  path_eat: svg(
    disc(45, 'fill="none" stroke="#fff" stroke-opacity=".9" stroke-width="7"') +
      disc(45, `fill="none" stroke="${BLUE}" stroke-width="4"`),
  ),
  // Who moves first: a piece of that side with the way it goes.
  red_first: svg(firstMover('#f0dfc0', '#b0190f', '')),
  black_first: svg(firstMover('#3f332e', '#f6ead2', 'transform="rotate(180 50 50)"')),
}

/** In the red of a seal, for pale boards. */
export const SEAL_MARKERS = {
  from: svg(print(SEAL, WHITE)),
  to: svg(brackets(SEAL, WHITE, 0.7)),
}

function svg(content) {
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 100 100">${content}</svg>`
}

function disc(radius, attributes) {
  return `<circle cx="50" cy="50" r="${radius}" ${attributes}/>`
}

/** What the moved piece left behind. */
function print(colour, under) {
  return (
    disc(27, `fill="${colour}" fill-opacity=".3"`) +
    disc(27, `fill="none" stroke="${under}" stroke-opacity=".3" stroke-width="6.4"`) +
    disc(27, `fill="none" stroke="${colour}" stroke-opacity=".95" stroke-width="3.6"`)
  )
}

function brackets(colour, under, underOpacity) {
  const far = 6
  const near = 21
  const path = [
    [far, far, near, near],
    [100 - far, far, 100 - near, near],
    [100 - far, 100 - far, 100 - near, 100 - near],
    [far, 100 - far, near, 100 - near],
  ]
    .map(([x, y, endX, endY]) => `M${x} ${endY}V${y}H${endX}`)
    .join('')
  const stroke = 'fill="none" stroke-linejoin="round" stroke-linecap="round"'
  return `<path d="${path}" ${stroke} stroke="${under}" stroke-opacity="${underOpacity}" stroke-width="8.4"/>
  <path d="${path}" ${stroke} stroke="${colour}" stroke-width="5"/>`
}

function firstMover(face, ink, turn) {
  return `${disc(44, `fill="${face}" stroke="${DARK}" stroke-opacity=".45" stroke-width="3"`)}
  ${disc(36, `fill="none" stroke="${ink}" stroke-width="3"`)}
  <path d="M50 27L67 48H56.5V72H43.5V48H33Z" fill="${ink}" stroke="${ink}" stroke-width="3" stroke-linejoin="round" ${turn}/>`
}

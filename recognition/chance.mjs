import { createRandom } from '../art/board/noise.mjs'

/** Repeatable choices: one seed draws one picture. */
export function createChance(seed) {
  const random = createRandom(seed * 7919 + 12345)
  // Neighbouring seeds begin with neighbouring numbers.
  for (let i = 0; i < 5; i++) random()
  const between = (least, most) => least + (most - least) * random()
  return {
    between,
    integer: (least, most) => Math.floor(between(least, most + 1)),
    /** Near zero most of the time. */
    around: (most) => most * (random() + random() + random() - 1.5) * (2 / 3),
    happens: (share) => random() < share,
    pick: (list) => list[Math.floor(random() * list.length)],
  }
}

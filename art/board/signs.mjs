/** What pieces bear in place of characters, drawn in a box of 100 × 100. The keys are the kinds of pieces. */

/** Capitals of one even stroke. */
export const LETTERS = signs('fill="none" stroke-width="15" stroke-linecap="round"', {
  r: 'M30 88V12H50A21 21 0 0 1 50 54H30M50 54L72 88',
  n: 'M24 88V12L76 88V12',
  b: 'M28 49V12H49A18.5 18.5 0 0 1 49 49H28V88H52A19.5 19.5 0 0 0 52 49',
  a: 'M20 88L50 12L80 88M31 64H69',
  k: 'M30 12V88M74 12L30 58M45 43L76 88',
  c: 'M78 27A36 38 0 1 0 78 73',
  p: 'M31 88V12H53A22 22 0 0 1 53 56H31',
})

/** Silhouettes whose parts stand apart, so that they can be told when they are small. */
export const PICTURES = signs('fill-rule="evenodd"', {
  // Tower.
  r: 'M20 12H34V23H43V12H57V23H66V12H80V36L71 43H29L20 36ZM32 49H68V70H32ZM28 76H72L80 90H20Z',
  // Horse's head.
  n: 'M32 90H80C84 66 84 44 70 29C63 21 56 17 49 16L44 5L35 17C27 25 22 38 13 53C9 61 14 69 22 68C28 67 31 61 38 60C45 59 51 57 55 51C55 65 38 70 32 90ZM35 34A4 4 0 1 0 43 34A4 4 0 1 0 35 34Z',
  // Elephant.
  b: 'M38 21C23 21 15 33 14 50C13.5 62 13 69 8 71C4 73 5 80 10 81C21 82 25 74 26 62C27 57 30 57 33 59C36 61 39 62 42 62V88H56V70H69V88H83V64C86 62 88 62 91 66C94 42 84 25 64 24C56 23 50 21 38 21ZM28 40A3.5 3.5 0 1 0 35 40A3.5 3.5 0 1 0 28 40Z',
  // The guard's shield.
  a: 'M50 6C62 15 74 18 87 18V46C87 70 71 85 50 94C29 85 13 70 13 46V18C26 18 38 15 50 6ZM50 21V79C64 72 75 62 75 46V29C66 28 58 26 50 21Z',
  // Crown.
  k: 'M10 30L31 50L50 14L69 50L90 30L81 72H19ZM20 79H80V90H20Z',
  // Gun on its wheel.
  c: 'M6 36L15 16L84 38C94 42 94 57 85 61L75.5 61.3A25 25 0 0 0 41.6 47.4ZM32 70A20 20 0 1 0 72 70A20 20 0 1 0 32 70ZM40 70A12 12 0 1 0 64 70A12 12 0 1 0 40 70ZM47 70A5 5 0 1 0 57 70A5 5 0 1 0 47 70Z',
  // Soldier under a straw hat.
  p: 'M50 8L84 36H16ZM31 42H69C68 54 60 61 50 61C40 61 32 54 31 42ZM16 90C18 74 31 67 50 67C69 67 82 74 84 90Z',
})

/** All fill the same box, so that they are equally large. */
function signs(paint, paths) {
  const sign = { paint, box: [0, 0, 100, 100], reach: 50 }
  return Object.fromEntries(Object.entries(paths).map(([kind, d]) => [kind, { ...sign, d }]))
}

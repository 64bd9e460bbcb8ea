/**
 * Writes the packed table of position keys: npx tsx scripts/zobristKeys.ts. The keys are random, from
 * a fixed start, so that the file stays the same.
 */
import { writeFileSync } from 'node:fs'
import { mayStandOn } from '@/core/board/engineSupport'
import { CharToPieceMap } from '@/core/board/pieces'

const file = new URL('../src/core/kestrune/position/zobristKeys.ts', import.meta.url)
/**
 * A BigInt never overflows, so each sum and product has to be cut to 64 bits by hand.
 */
const mask = 0xffff_ffff_ffff_ffffn
let state = 20_260_908n

/** SplitMix64. */
function nextKey(): string {
  // Every call moves the state on, so one square more or less changes all keys after it, `redKey`
  // included.
  state = (state + 0x9e37_79b9_7f4a_7c15n) & mask
  let key = state
  key = ((key ^ (key >> 30n)) * 0xbf58_476d_1ce4_e5b9n) & mask
  key = ((key ^ (key >> 27n)) * 0x94d0_49bb_1331_11ebn) & mask
  return (key ^ (key >> 31n)).toString(16).padStart(16, '0')
}

const items: string[] = []
/**
 * It isn't reset between pieces: squares without a key at the end of one piece and the start of
 * the next make one number.
 */
let gap = 0
for (const letter of 'KABNRCPkabnrcp') {
  for (let index = 0; index < 90; index++) {
    // Index 13, for example, is column 4 of row 1.
    if (!mayStandOn(CharToPieceMap[letter], index % 9, Math.floor(index / 9))) {
      gap += 1
      continue
    }
    if (gap > 0) items.push(String(gap))
    gap = 0
    items.push(nextKey())
  }
}
if (gap > 0) items.push(String(gap))

/**
 * Lines break at spaces only, so no key is cut in two.
 */
const lines = items.join(' ').match(/.{1,98}(?= |$)/g) ?? []
writeFileSync(
  file,
  `/**
 * The keys of every piece on every square that it can reach, piece by piece and square by square; a
 * short number counts squares without a key. Made by scripts/zobristKeys.ts.
 */
export const packedKeys = \`
${lines.map((line) => line.trim()).join('\n')}
\`

export const redKey = '${nextKey()}'
`,
)
console.log(`${items.length} items, ${items.filter((item) => item.length === 16).length} keys`)

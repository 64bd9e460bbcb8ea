import { boardPattern } from './positionText'
import { RegExp as patterns } from './patterns'

/** A board, with its side to move where one follows, in either case and after any white space. */
const loosePosition = new RegExp(`(${boardPattern})(?:\\s+([wbr])(?![a-z]))?`, 'i')

/** The first position in a text, the most complete form first; fields that it leaves out are added. */
export function findPosition(text: string): string | null {
  const { FenLong, FenShort } = patterns()
  const long = FenLong.exec(text)
  if (long) return long[0].replace(/\s+/g, ' ')
  const short = FenShort.exec(text)
  if (short) return `${short[0].replace(/\s/, ' ')} - - 0 1`
  const loose = loosePosition.exec(text)
  if (!loose) return null
  return `${loose[1]} ${loose[2]?.toLowerCase() === 'b' ? 'b' : 'w'} - - 0 1`
}

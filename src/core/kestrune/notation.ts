import { RegExp as patterns } from './patterns'

/** In the order in which a text that doesn't name its notation is tried. */
export const notations = ['Chinese', 'WXF', 'ICCS', 'Node', 'Vietnamese'] as const
export type Notation = (typeof notations)[number]

/** Lists of moves say their notation by their first one; the others are turned into these before. */
export function notationOf(move = ''): 'Chinese' | 'WXF' | 'ICCS' {
  const { ICCS, WXF } = patterns()
  if (ICCS.test(move)) return 'ICCS'
  return WXF.test(move) ? 'WXF' : 'Chinese'
}

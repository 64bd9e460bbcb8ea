import { RegExp as patterns } from './patterns'

/** In the order in which a text that doesn't name its notation is tried. */
export const notations = ['Chinese', 'WXF', 'ICCS', 'Node'] as const
export type Notation = (typeof notations)[number]

/** Lists of moves say their notation by their first one; coordinate moves come as ICCS there. */
export function notationOf(move = ''): Exclude<Notation, 'Node'> {
  const { ICCS, WXF } = patterns()
  if (ICCS.test(move)) return 'ICCS'
  return WXF.test(move) ? 'WXF' : 'Chinese'
}

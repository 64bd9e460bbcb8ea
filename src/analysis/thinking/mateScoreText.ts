import type { Side } from '@/core/types'

export type Translate = (key: string, named?: Record<string, unknown>) => string

/** Who mates, and in how many moves. `side` is the one from whose view the mate is given. */
export function mateScoreText(
  mate: number | null | undefined,
  side: Side | 'red' | 'black',
  translate: Translate,
): string {
  const distance = Number(mate) || 0
  const isBlackView = side === 'b' || side === 'black'
  const isBlackMating = distance > 0 === isBlackView
  const label = translate(isBlackMating ? 'gui.evalBar.black' : 'gui.evalBar.red')
  return distance === 0
    ? translate('gui.scoreChart.mated', { side: label })
    : translate('gui.evalBar.mate', { side: label, n: Math.abs(distance) })
}

import type { Xiangqi } from '@/core/game/xiangqi'
import { walkPreOrder } from '@/core/tree/treeWalk'
import { platform } from '@/services/platform'

/** Some programs cut a longer link. */
const LONGEST_LINKED_LINE = 40

const LOSS_REASONS = ['variations', 'comments', 'analysis', 'long'] as const

export type LossReason = (typeof LOSS_REASONS)[number]

/** A link that needs no account: the start position and the moves of the line on the board. */
export function mainlineUrl(game: Xiangqi): string {
  return `${platform.PUBLIC_ORIGIN}/#/${encodeURI(game.getFenWithFullMove())}`
}

/** What such a link would leave out, or why it is an awkward one. */
export function mainlineUrlLossReasons(game: Xiangqi): LossReason[] {
  const nodes = [...walkPreOrder(game.moveTree.getRoot())]
  const moves = nodes.slice(1)
  const applies: Record<LossReason, boolean> = {
    variations: nodes.some(({ next }) => next.length > 1),
    comments: moves.some(({ comment }) => comment.trim()),
    analysis: moves.some(({ classification }) => classification),
    long: game.getFullMoveList().length > LONGEST_LINKED_LINE,
  }
  return LOSS_REASONS.filter((reason) => applies[reason])
}

import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import { coachMessage } from './coachMessage'

/** What a sentence of the coach is about, with the line that proves it. */
export interface CoachText {
  text: string
  /** That the move gives up more than it takes, or nothing. */
  trade: string
  /** Where the line starts; null without one. */
  lineFen: string | null
  lineMoves: readonly string[]
  lastMove: string
}

/** Whose line somebody wants to see, and beside what. */
export interface CoachLine {
  coach: CoachText
  name: string
  badge: string
  anchor: HTMLElement
}

/** The coach's words on a special move. */
export function coachTextFor(node: MoveTreeNode): CoachText | null {
  const message = coachMessage(node)
  if (!message) return null
  const { key, tradeKey, args, lineFen, lineMoves } = message
  const nameOf = (letter?: string) => letter && translate(`gui.moveReview.coachPiece_${letter}`)
  const named = { count: args.count, piece: nameOf(args.piece), taken: nameOf(args.taken) }
  return {
    text: translate(`gui.moveReview.${key}`, named),
    trade: tradeKey ? translate(`gui.moveReview.${tradeKey}`, named) : '',
    lineFen,
    lineMoves,
    lastMove: node.move,
  }
}

import { listMoves } from '@/core/game/moveList'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'

interface MoveListOptions {
  /** The language of the moves' names. */
  language?: string
  /** The address under which people find the application. */
  origin: string
}

/** The line through a node as text to pass on. */
export function exportMoveListText(
  node: MoveTreeNode,
  { language = 'zh-CN', origin }: MoveListOptions,
): string {
  const moves = listMoves(node, language).map(({ chn_move_name = '' }, index) =>
    index % 2 === 0 ? `${index / 2 + 1}. ${chn_move_name} ` : `${chn_move_name}\r\n`,
  )
  const start = `开始局面: ${node.getRoot().getFen() ?? ''}`
  return `${start}\r\n着法: \r\n${moves.join('')}\r\n使用Qivora分析: ${origin}`
}

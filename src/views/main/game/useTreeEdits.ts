import { shortFen } from '@/core/board/position'
import { classifyMoveTree } from '@/core/evaluation/classifyMoveTree'
import { joinFindings } from '@/core/evaluation/joinFindings'
import { UNANALYSED } from '@/core/evaluation/nodeAnalysis'
import { addMissing } from '@/core/tree/addMissing'
import { keepMoveIds } from '@/core/tree/keepMoveIds'
import { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { walkPreOrder } from '@/core/tree/treeWalk'
import { translate } from '@/locales'
import { useBoardGuardStore } from '@/stores/boardGuard'
import { confirmed } from '@/ui/popups/confirmed'
import type { GameState } from './useGameState'

export type TreeEdits = ReturnType<typeof useTreeEdits>

interface JoinOptions {
  withWork?: boolean
  before?: MoveTreeNode | null
}

/** Changes to moves that are there: deleting, ordering, and the notes on them. */
export function useTreeEdits(state: GameState) {
  const { game } = state
  const guard = useBoardGuardStore()
  /** The game as it was here before another device changed it last. */
  const earlier = new WeakMap<MoveTreeNode, MoveTreeNode>()

  /** Takes the current move or one of its alternatives away; asks when further moves go with it. */
  async function deleteMove(moveId: string, name: string): Promise<void> {
    const node = game.findSiblingByMoveId(moveId)
    if (!node || !(await mayDelete(node, name))) return
    if (node.getRoot() !== game.moveTree.getRoot()) return
    // The engine may have played on while the question stood.
    if (!game.findSiblingByMoveId(moveId)) game.gotoNode(node)
    const { parent } = node
    const place = node.getSiblings().indexOf(node)
    game.deleteMove(node)
    // Nobody was asked about a single move, but a note on it may be long.
    if (!parent || node.next.length > 0 || !node.comment.trim()) return
    guard.offerUndo(translate('records.deleted'), () => bringBack(node, parent, place))
  }

  async function mayDelete(node: MoveTreeNode, move: string): Promise<boolean> {
    const count = node.countNodes() - 1
    if (count === 0) return true
    return confirmed({
      title: translate('gui.deleteMove.confirm', { move, count }),
      confirmText: translate('records.delete'),
      danger: true,
    })
  }

  /** The move may have been played again meanwhile; then only its note is missing. */
  function bringBack(node: MoveTreeNode, parent: MoveTreeNode, place: number): void {
    if (parent.getRoot() !== game.moveTree.getRoot()) return
    const again = parent.next.find(({ move }) => move === node.move)
    if (again) again.comment ||= node.comment
    else parent.addChild(node).moveToRank(node.moveId, place)
    game.gotoNode(again ?? node)
  }

  function moveVariantToRank(moveId: string, rank: number): void {
    if (!state.getNodeByMoveId(moveId)?.moveToRank(moveId, rank)) return
    state.onMoveTreeChange()
  }

  /** The move comes first among its siblings, and the arrow keys follow it. */
  function leadWithVariant(moveId: string): void {
    const parent = state.getNodeByMoveId(moveId)?.parent
    if (!parent) return
    parent.next[0].moveToRank(moveId, 0)
    parent.defaultIndex = 0
    noteBesideMoves()
  }

  /** Removes whatever the engine has found. Moves and notes stay. */
  function clearAnalysis(): void {
    for (const node of walkPreOrder(game.moveTree.getRoot())) {
      Object.assign(node, UNANALYSED)
    }
    noteBesideMoves()
  }

  /**
   * Adds what the engine found about the same moves elsewhere, `withWork` also the moves and notes that came there.
   * Where it is known how both were `before`, nothing comes back that was cleared since.
   */
  function joinGame(elsewhere: MoveTreeNode, { withWork = false, before }: JoinOptions = {}): void {
    const root = game.moveTree.getRoot()
    const hasFindings = joinFindings(root, elsewhere, before)
    if (withWork) addMissing(root, elsewhere)
    else if (!hasFindings) return
    classifyMoveTree(root)
    noteBesideMoves()
  }

  /** The board shows a newer state of the same game. Whoever writes a note on a move goes on there. */
  function goOnAfter(before: MoveTreeNode): void {
    const root = game.moveTree.getRoot()
    keepMoveIds(root, before)
    earlier.set(root, before)
    earlier.delete(before)
    state.onMoveTreeChange()
  }

  /** Of the current move, or of another one that the note was begun for. */
  function writeNote(text: string, moveId = state.currentMoveId.value): void {
    if (!state.getNodeByMoveId(moveId)) bringMoveBack(moveId)
    state.setMoveComment(text, moveId)
  }

  /** Another device has deleted the move while somebody writes about it here. */
  function bringMoveBack(moveId: string): void {
    let parent = game.moveTree.getRoot()
    const before = earlier.get(parent)
    if (!before || shortFen(before.getFen() ?? '') !== shortFen(parent.getFen() ?? '')) return
    const line: MoveTreeNode[] = []
    let at = before.findNodeByMoveId(before, moveId)
    for (; at?.parent; at = at.parent) line.push(at)
    for (const { move, moveId: id } of line.toReversed()) {
      const known = parent.getChildByUciMove(move)
      parent = known ?? parent.addChild(new MoveTreeNode({ move, moveId: id }, parent))
    }
    state.onMoveTreeChange()
  }

  /** The moves, their order and their notes may all be the same. */
  function noteBesideMoves(): void {
    state.scoreRevision.value += 1
    state.onMoveTreeChange()
  }

  return {
    clearAnalysis,
    deleteMove,
    goOnAfter,
    joinGame,
    leadWithVariant,
    moveVariantToRank,
    writeNote,
  }
}

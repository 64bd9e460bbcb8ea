import { Utils } from '@/core/board/utils'
import type { BoardArray } from '@/core/types'
import { type JieqiKey, jieqiHash, jieqiHashAfterMove } from './hash'
import { JIEQI_QUIET_LIMIT, otherSide, type JieqiSide } from './pieces'
import { type JieqiStatus, jieqiStatus } from './rules'

export interface JieqiMove {
  from: number
  to: number
  /** As it stood on the board: with the covered flag when it lay face down. */
  piece: number
  captured: number
  /** What a covered piece turned out to be; 0 for one that was open already. */
  revealed: number
}

export type JieqiGameStatus = JieqiStatus | { kind: 'moveLimit' | 'repetition'; winner: null }

/** One position of a game. Its own fields never change; what hangs below it grows with the game. */
export class JieqiNode {
  readonly id = Utils.getRandomId(8)
  /** In the order in which they were first played. */
  readonly children: JieqiNode[] = []
  mainIndex = 0
  comment = ''
  private statusCache: JieqiGameStatus | null = null

  private constructor(
    readonly parent: JieqiNode | null,
    readonly move: JieqiMove | null,
    readonly board: BoardArray,
    readonly turn: JieqiSide,
    readonly ply: number,
    /** Plies since the last capture or reveal. */
    readonly quiet: number,
    readonly hash: JieqiKey,
  ) {}

  static root(board: BoardArray, turn: JieqiSide): JieqiNode {
    return new JieqiNode(null, null, board, turn, 0, 0, jieqiHash(board, turn))
  }

  /** The position after a move, which becomes the last of the children. */
  append(move: JieqiMove): JieqiNode {
    const { from, to, piece, captured, revealed } = move
    const placed = revealed || piece
    const board = this.board.slice()
    board[from] = 0
    board[to] = placed
    const child = new JieqiNode(
      this,
      move,
      board,
      otherSide(this.turn),
      this.ply + 1,
      captured || revealed ? 0 : this.quiet + 1,
      jieqiHashAfterMove(this.hash, piece, from, placed, to, captured),
    )
    this.children.push(child)
    return child
  }

  get mainChild(): JieqiNode | undefined {
    return this.children[this.mainIndex] ?? this.children[0]
  }

  get status(): JieqiGameStatus {
    return (this.statusCache ??= this.judge())
  }

  private judge(): JieqiGameStatus {
    const status = jieqiStatus(this.board, this.turn)
    if (status.winner !== null) return status
    if (this.quiet >= JIEQI_QUIET_LIMIT) return { kind: 'moveLimit', winner: null }
    return this.isThirdTime() ? { kind: 'repetition', winner: null } : status
  }

  /** No position from before a capture or a reveal can come back. */
  private isThirdTime(): boolean {
    let times = 1
    let node = this.parent
    for (let left = this.quiet; left > 0 && node; left--) {
      if (isSameKey(node.hash, this.hash)) times += 1
      node = node.parent
    }
    return times >= 3
  }
}

function isSameKey(a: JieqiKey, b: JieqiKey): boolean {
  return a[0] === b[0] && a[1] === b[1]
}

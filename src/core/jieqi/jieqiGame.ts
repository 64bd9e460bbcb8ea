import { ChessPieceSide } from '@/core/board/pieces'
import { getEmptyBoard } from '@/core/board/position'
import {
  coveredStartBoard,
  fullPool,
  isHiddenIdentity,
  type JieqiDeal,
  randomJieqiDeal,
  validateJieqiDeal,
} from './deal'
import type { JieqiPosition } from './fen'
import { type JieqiGameStatus, JieqiNode } from './jieqiNode'
import { isCoveredPiece, jieqiPieceSide, type JieqiSide, otherSide } from './pieces'
import type { JieqiPool } from './pool'
import { jieqiLegalTargets } from './rules'
import { validateJieqiSetup } from './setup'

export interface JieqiCapture {
  ply: number
  side: JieqiSide
  square: number
  covered: boolean
  /** With the covered flag while it isn't known, or not known to whoever looks. */
  piece: number
}

/** What the players learn from a move; 0 for what nobody saw. */
export interface SeenIdentities {
  revealed?: number
  captured?: number
}

/**
 * A game of covered pieces with its variations. A covered piece never moves without being turned, so
 * its square at the root names it for the whole game: what one line has shown holds in all others.
 */
export class JieqiGame {
  current: JieqiNode

  private constructor(
    readonly root: JieqiNode,
    /** The identities that lie hidden at the root. */
    readonly rootPool: JieqiPool,
    /** The game began from a position that somebody set up. */
    readonly isSetup: boolean,
    private readonly known: Uint8Array,
  ) {
    this.current = root
  }

  /** A deal of nothing but zeros leaves every identity to be named when its piece is turned. */
  static standard({ identities = randomJieqiDeal() }: { identities?: JieqiDeal } = {}): JieqiGame {
    validateJieqiDeal(identities)
    const root = JieqiNode.root(coveredStartBoard(), ChessPieceSide.RED)
    return new JieqiGame(root, fullPool(), false, Uint8Array.from(identities))
  }

  static setup({ board, turn, pool }: JieqiPosition & { pool: JieqiPool }): JieqiGame {
    const problems = validateJieqiSetup({ board, turn, pool })
    if (problems.length > 0) throw new Error(`Invalid Jieqi setup: ${problems.join(',')}`)
    const root = JieqiNode.root(board.slice(), turn)
    return new JieqiGame(root, pool.slice(), true, getEmptyBoard())
  }

  /** By root square, what each covered piece really is; 0 while it isn't known. */
  get identities(): Uint8Array {
    return this.known.slice()
  }

  identity(square: number): number {
    return this.known[square]
  }

  targets(square: number): number[] {
    const { board, turn, status } = this.current
    const goesOn = status.kind === 'playing' || status.kind === 'check'
    return goesOn ? jieqiLegalTargets(board, square, turn) : []
  }

  /** Which identities the players have to name for a move. */
  required(from: number, to: number): { reveal: boolean; capture: boolean } {
    return { reveal: this.isUnknown(from), capture: this.isUnknown(to) }
  }

  private isUnknown(square: number): boolean {
    return isCoveredPiece(this.current.board[square]) && this.known[square] === 0
  }

  play(from: number, to: number, { revealed = 0, captured = 0 }: SeenIdentities = {}): JieqiNode {
    if (!this.targets(from).includes(to)) throw new Error('Illegal Jieqi move')
    const { board, children } = this.current
    const learned = [...this.learn(from, revealed), ...this.learn(to, captured)]
    if (this.isUnknown(from) && !revealed) throw new Error('Missing revealed identity')
    this.checkPool(learned)
    for (const [square, identity] of learned) this.known[square] = identity

    const piece = board[from]
    this.current =
      children.find(({ move }) => move?.from === from && move.to === to) ??
      this.current.append({
        from,
        to,
        piece,
        captured: board[to],
        revealed: isCoveredPiece(piece) ? this.known[from] : 0,
      })
    return this.current
  }

  /** What was seen of a covered piece and wasn't known before: nothing, or its square and identity. */
  private learn(square: number, seen: number): [square: number, identity: number][] {
    if (!seen || !isCoveredPiece(this.current.board[square])) return []
    if (this.isUnknown(square)) return [[square, seen]]
    if (this.known[square] !== seen) throw new Error('Inconsistent identity')
    return []
  }

  private checkPool(learned: readonly [square: number, identity: number][]): void {
    const pool = this.availablePool()
    for (const [square, identity] of learned) {
      if (!isHiddenIdentity(identity, this.root.board[square]) || pool[identity] === 0) {
        throw new Error('Invalid identity or exhausted piece pool')
      }
      pool[identity] -= 1
    }
  }

  go(node: JieqiNode): void {
    this.current = node
  }

  back(): void {
    this.current = this.current.parent ?? this.current
  }

  forward(): void {
    this.current = this.current.mainChild ?? this.current
  }

  toStart(): void {
    this.current = this.root
  }

  toEnd(): void {
    this.current = lineFrom(this.current).at(-1) ?? this.current
  }

  /** From the root to the node. */
  path(node = this.current): JieqiNode[] {
    const path: JieqiNode[] = []
    for (let at: JieqiNode | null = node; at; at = at.parent) path.push(at)
    return path.toReversed()
  }

  mainline(): JieqiNode[] {
    return lineFrom(this.root)
  }

  promote(node: JieqiNode): void {
    for (let at = node; at.parent; at = at.parent)
      at.parent.mainIndex = at.parent.children.indexOf(at)
  }

  /** What its moves have shown stays known. */
  remove(node: JieqiNode): void {
    const { parent } = node
    if (!parent) throw new Error('Cannot remove Jieqi root')
    if (this.path().includes(node)) this.current = parent
    const { children, mainIndex } = parent
    const index = children.indexOf(node)
    children.splice(index, 1)
    const next = index < mainIndex ? mainIndex - 1 : mainIndex
    parent.mainIndex = Math.max(0, Math.min(next, children.length - 1))
  }

  status(node = this.current): JieqiGameStatus {
    return node.status
  }

  /**
   * The identities that nobody has seen up to the node. Only who takes a covered piece sees it: a
   * perspective leaves out what the other side saw.
   */
  unknownPool(node = this.current, perspective: JieqiSide | null = null): JieqiPool {
    const pool = this.rootPool.slice()
    for (const { move } of this.path(node)) if (move?.revealed) pool[move.revealed] -= 1
    for (const { covered, piece } of this.captures(node, perspective)) {
      if (covered && !isCoveredPiece(piece)) pool[piece] -= 1
    }
    return pool
  }

  /** What one side's pieces can still be named. */
  available(side: JieqiSide): JieqiPool {
    return this.availablePool().map((count, piece) => (jieqiPieceSide(piece) === side ? count : 0))
  }

  /** The hidden identities that no covered piece has been named as yet. */
  availablePool(): JieqiPool {
    const pool = this.rootPool.slice()
    for (const identity of this.known) if (identity) pool[identity] -= 1
    return pool
  }

  captures(node = this.current, perspective: JieqiSide | null = null): JieqiCapture[] {
    return this.path(node).flatMap(({ move, ply, turn }) => {
      if (!move?.captured) return []
      const side = otherSide(turn)
      const covered = isCoveredPiece(move.captured)
      const isSeen = covered && (perspective === null || perspective === side)
      const piece = (isSeen && this.known[move.to]) || move.captured
      return [{ ply, side, square: move.to, covered, piece }]
    })
  }

  /** Names the piece that lies covered on a square of the root; 0 forgets its name. */
  setIdentity(square: number, identity = 0): void {
    const covered = this.root.board[square]
    if (!isCoveredPiece(covered)) throw new Error('Identity square is not covered at root')
    for (const { move } of this.nodes()) {
      if (move?.from === square) throw new Error('Identity square already revealed')
    }
    if (identity !== 0) {
      if (!isHiddenIdentity(identity, covered)) throw new Error('Invalid identity')
      const isOwn = this.known[square] === identity
      if (!isOwn && this.availablePool()[identity] === 0) throw new Error('Exhausted piece pool')
    }
    this.known[square] = identity
  }

  /** Every node, a node before its children, children in order. */
  *nodes(): Generator<JieqiNode, void> {
    const pending = [this.root]
    for (let node = pending.pop(); node; node = pending.pop()) {
      yield node
      pending.push(...node.children.toReversed())
    }
  }
}

/** The node and its main line. */
function lineFrom(start: JieqiNode): JieqiNode[] {
  const line = [start]
  for (let next = start.mainChild; next; next = next.mainChild) line.push(next)
  return line
}

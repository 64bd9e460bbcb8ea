import { type EngineInfo, engineMoveFromInfo } from '@/core/evaluation/engineInfo'
import type { EngineMove } from '@/core/evaluation/engineMoves'
import { isFiniteNumber } from '@/core/numbers'

/** The best move of each line, the first line first. */
export type SearchLineRows = EngineMove[] & {
  /** The rows as they stood at each depth. Spreading or printing the list leaves them out. */
  readonly iterations?: readonly { depth: number; rows: EngineMove[] }[]
}

type RowsByLine = Map<number, EngineMove>

/** Gathers what one search says about its lines. */
export class SearchLines {
  private readonly latest: RowsByLine = new Map()
  private readonly iterations: { depth: number; byLine: RowsByLine }[] = []

  /** Answers the row when it is one of the first line. */
  add(info: EngineInfo & { multipv?: number }): EngineMove | null {
    const row = engineMoveFromInfo(info)
    if (!row) return null
    const line = info.multipv || 1
    this.latest.set(line, row)
    this.addToIteration(line, row)
    return line === 1 ? row : null
  }

  /** A late line of an earlier depth belongs to none: that depth is over. */
  private addToIteration(line: number, row: EngineMove): void {
    const { depth } = row
    if (!isFiniteNumber(depth)) return
    const last = this.iterations.at(-1)
    if (!last || depth > last.depth) {
      this.iterations.push({ depth, byLine: new Map([[line, row]]) })
    } else if (depth === last.depth) {
      last.byLine.set(line, row)
    }
  }

  rows(): SearchLineRows {
    const iterations = this.iterations.map(({ depth, byLine }) => ({
      depth,
      rows: inOrder(byLine),
    }))
    return Object.defineProperty(inOrder(this.latest), 'iterations', { value: iterations })
  }
}

function inOrder(byLine: RowsByLine): EngineMove[] {
  return [...byLine].toSorted(([a], [b]) => a - b).map(([, row]) => row)
}

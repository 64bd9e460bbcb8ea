import { clamp, isFiniteNumber, readNumber, readWhole } from '@/core/numbers'
import { lineThroughNode, listPostOrder, type Branching } from '@/core/tree/treeWalk'
import type { AnalysedNode } from './nodeAnalysis'
import { isTerminalScoreInfo } from './score'
import { isThoroughComplete, type ThoroughGoal } from './thoroughResult'

/** The line through the current node, or every node of the tree. */
export const ANALYZE_SCOPE_MAINLINE = 'mainline'
export const ANALYZE_SCOPE_ALL = 'all'

/** One search a position, or one for each candidate move. */
export const ANALYZE_MODE_QUICK = 'quick'
export const ANALYZE_MODE_THOROUGH = 'thorough'

export type AnalyzeScope = typeof ANALYZE_SCOPE_MAINLINE | typeof ANALYZE_SCOPE_ALL
export type AnalyzeMode = typeof ANALYZE_MODE_QUICK | typeof ANALYZE_MODE_THOROUGH

/** A search that ended this little before its time counts as having had it. */
const ENOUGH_OF_TIME = 0.8

/** The time left is told from this many durations. */
const MAX_SAMPLES = 10
const MIN_SAMPLES = 3
const MINUTE = 60_000

/** How a whole game is analysed. A limit of 0 is none. */
export interface AutoAnalyzeOptions {
  /** Seconds. */
  movetime: number
  depth: number
  nodes: number
  threads: number
  skipAnalyzed: boolean
  scope: AnalyzeScope
  mode: AnalyzeMode
}

type RawOptions = Partial<Record<keyof AutoAnalyzeOptions, unknown>>

export function normalizeAutoAnalyzeOptions(
  raw: RawOptions,
  { mode, threadMax }: { mode?: unknown; threadMax?: unknown },
): AutoAnalyzeOptions {
  return {
    movetime: Math.max(0, readNumber(raw.movetime) || 0),
    depth: readWhole(raw.depth),
    nodes: readWhole(raw.nodes),
    threads: clamp(readWhole(raw.threads), 1, Math.max(1, readWhole(threadMax))),
    skipAnalyzed: Boolean(raw.skipAnalyzed),
    scope: raw.scope === ANALYZE_SCOPE_ALL ? ANALYZE_SCOPE_ALL : ANALYZE_SCOPE_MAINLINE,
    mode: mode === ANALYZE_MODE_THOROUGH ? ANALYZE_MODE_THOROUGH : ANALYZE_MODE_QUICK,
  }
}

type SearchLimits = Pick<AutoAnalyzeOptions, 'movetime' | 'depth' | 'nodes'>

export function hasSearchLimit({ movetime, depth, nodes }: SearchLimits): boolean {
  return movetime > 0 || depth > 0 || nodes > 0
}

/** The nodes of a run in their order: from the end, so that a position's follow-up is known before it. */
export function nodesToAnalyze<
  Node extends AnalysedNode & Branching<Node> & { parent: Node | null },
>(node: Node, options: AutoAnalyzeOptions, wanted: ThoroughGoal | number): Node[] {
  const line = lineThroughNode(node)
  const nodes = options.scope === ANALYZE_SCOPE_ALL ? listPostOrder(line[0]) : line.toReversed()
  return nodes.filter((each) => !isAlreadyAnalyzed(each, options, wanted))
}

export function isAlreadyAnalyzed(
  node: AnalysedNode,
  options: AutoAnalyzeOptions,
  wanted: ThoroughGoal | number,
): boolean {
  if (!options.skipAnalyzed) return false
  if (isTerminalScoreInfo(node.scoreInfo)) return true
  if (options.mode === ANALYZE_MODE_THOROUGH) {
    return isThoroughComplete(node, typeof wanted === 'number' ? { depth: wanted } : wanted)
  }
  return Boolean(node.engineMoves?.length) && reachesLimit(node, options)
}

function reachesLimit(
  { scoreInfo }: AnalysedNode,
  { movetime, depth, nodes }: SearchLimits,
): boolean {
  if (!scoreInfo) return false
  if (depth > 0 && scoreInfo.depth >= depth) return true
  if (nodes > 0 && (scoreInfo.nodes ?? 0) >= nodes) return true
  if (movetime <= 0) return false
  // Time isn't stored with a game: a record without one passes only where no other limit can tell.
  if (scoreInfo.time === undefined) return depth <= 0 && nodes <= 0
  return scoreInfo.time >= movetime * 1000 * ENOUGH_OF_TIME
}

/** The last durations, in milliseconds, with one more; anything but a duration is left out. */
export function pushDurationSample(
  samples: readonly number[],
  duration: number,
  max = MAX_SAMPLES,
): number[] {
  const isDuration = isFiniteNumber(duration) && duration > 0
  return (isDuration ? [...samples, duration] : [...samples]).slice(-max)
}

/** Nothing until enough positions are done to tell. */
export function estimateMinutesLeft(
  samples: readonly number[] | null | undefined,
  remaining: number,
  minSamples = MIN_SAMPLES,
): number | null {
  if (!samples || samples.length < minSamples || !(remaining > 0)) return null
  const mean = samples.reduce((sum, sample) => sum + sample, 0) / samples.length
  return Math.max(1, Math.ceil((mean * remaining) / MINUTE))
}

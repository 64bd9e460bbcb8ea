/*
 * Turns what an engine search found into the record that a study card should be saved with. Both
 * entry points read a fresh move tree from the card, change its root, merge the record's meta with
 * the finding, and end in one step that writes the tree and its analysis together. They give null
 * where the card can't be read or nothing was found. Nothing is sent from here, and the card
 * passed in keeps its own tree.
 */
import { encodeAnalysisCache } from '@/core/evaluation/analysisCache'
import {
  acceptedMoves,
  type CandidateRow,
  copyWdl,
  type EngineMove,
} from '@/core/evaluation/engineMoves'
import { type LooseScore, normalizeScore, ScoreType } from '@/core/evaluation/score'
import { knownThoroughResult, storeThoroughCandidates } from '@/core/evaluation/thoroughResult'
import { isFiniteNumber, roundToTenth } from '@/core/numbers'
import {
  type GameRecord,
  RECORD_CONTENT_VERSION,
  type RecordContent,
  type RecordMeta,
} from '@/core/records/gameRecord'
import { moveTreeFromContent } from '@/core/records/moveTreeFromContent'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { type ReadableCard, readAcceptedMoves, readMoveWins, type StudyCard } from './studyCard'

/** What changes in a card's record. */
export interface CardUpdate {
  id: string
  /**
   * Holds the whole meta and not only the changes, so keys that a search knows nothing about are
   * carried over.
   */
  meta: RecordMeta
  content: RecordContent
}

/** What a search said about one move of a card. */
export interface CardEvaluation {
  move: string
  score: LooseScore | null
  depth?: number | null
  winPercent?: number | null
  wdl?: readonly number[] | null
  accepted?: boolean
}

export interface ThoroughCardResult {
  depth?: number | null
  truncated?: boolean
  scoreType?: ScoreType
}

/** The card's best move with its score, where that is as deep as wanted. */
export function knownCardBest(
  { scoreInfo, bestMove }: ReadableCard,
  depth: number,
): CandidateRow | null {
  // The score is left null here because what is known of it lies in scoreInfo. Without a best move
  // the list is empty.
  const engineMoves = bestMove ? [{ move: bestMove, score: null }] : []
  return knownThoroughResult({ scoreInfo, engineMoves }, depth)
}

/** The card with one more move that is judged. */
export function addEvaluationToCard(
  card: StudyCard | null,
  { move, score: given, depth, winPercent, wdl, accepted = false }: CardEvaluation,
): CardUpdate | null {
  const opened = openCard(card)
  const score = normalizeScore(given)
  if (!opened || !move || !score) return null
  const { root, content, record, acceptMoves } = opened
  const shares = copyWdl(wdl)
  // A value that isn't a finite number leaves its key out altogether. But accepted is written even
  // when false, since cardFromRecord counts a row without it as accepted.
  const row: EngineMove = {
    move,
    score,
    accepted,
    ...(isFiniteNumber(depth) && { depth }),
    ...(isFiniteNumber(winPercent) && { winPercent }),
    ...(shares && { wdl: shares }),
  }
  // An earlier row of the same move is dropped and the new one goes last, so a move never stands
  // here twice after an update.
  root.engineMoves = [...(root.engineMoves ?? []).filter((other) => other.move !== move), row]
  // One row searched less deeply than the thorough depth means that this depth no longer holds for
  // all the candidates.
  if (isFiniteNumber(root.thoroughDepth) && isFiniteNumber(depth) && depth < root.thoroughDepth) {
    root.thoroughTruncated = true
  }

  const { meta } = record
  // Later spreads win, so the new percentage replaces the kept one. The card's acceptMoves are
  // merged in because they may hold only the fallback best move: with none named, best h2e2 and
  // accepted c3c4 give both, where c3c4 alone would make h2e2 wrong.
  return updateOf(record, root, content, {
    ...meta,
    move_win_rates: { ...readMoveWins(meta), ...roundedWins([row]) },
    ...(accepted && { accept_moves: merge(acceptMoves, readAcceptedMoves(meta), [move]) }),
  })
}

/** The card with the candidates of a thorough analysis, best first. */
export function addThoroughResultToCard(
  card: StudyCard | null,
  rows: readonly EngineMove[],
  { depth, truncated = false, scoreType = ScoreType.ELO }: ThoroughCardResult,
): CardUpdate | null {
  const opened = openCard(card)
  const best = rows.at(0)
  if (!opened || !best) return null
  const { root, content, record, acceptMoves, wins } = opened
  // The depth of the whole analysis goes before that of its best row; 0 stands for neither being
  // known.
  const reached = [depth, best.depth].find(isFiniteNumber) ?? 0
  storeThoroughCandidates(root, rows, reached, scoreType, { truncated })

  const { meta } = record
  // The wins read from the old tree are written out too, so they outlast a change of its
  // candidates. Without a percentage for the best row, the earlier win_before stays.
  return updateOf(record, root, content, {
    ...meta,
    move_win_rates: { ...wins, ...readMoveWins(meta), ...roundedWins(rows) },
    accept_moves: merge(acceptMoves, readAcceptedMoves(meta), acceptedMoves(rows)),
    best_move: best.move,
    ...(isFiniteNumber(best.winPercent) && { win_before: roundToTenth(best.winPercent) }),
  })
}

/** Reads the tree anew: the record's own must not change before the server has taken the update. */
function openCard(card: StudyCard | null) {
  if (!card || card.broken) return null
  const { content } = card.record
  const root = moveTreeFromContent(content)
  return root && content ? { ...card, root, content } : null
}

/** The analysis belongs to the text that is written beside it, not to the one that was read. */
function updateOf(
  { id }: GameRecord,
  root: MoveTreeNode,
  { analysis: _old, ...content }: RecordContent,
  meta: RecordMeta,
): CardUpdate {
  const moveTree = root.serialize()
  // Needs the very text written beside it, so the root must have all its changes before it is
  // serialized. Where nothing is encoded, the key is left out and the old analysis is gone as
  // well.
  const analysis = encodeAnalysisCache(root, moveTree)
  const written = { ...content, v: RECORD_CONTENT_VERSION, moveTree }
  return { id, meta, content: analysis ? { ...written, analysis } : written }
}

function roundedWins(rows: readonly EngineMove[]): Record<string, number> {
  // Rows without a percentage are skipped, so that spreading the result can't overwrite a known
  // one. 57.26 becomes 57.3.
  const known = rows.flatMap(({ move, winPercent }) =>
    isFiniteNumber(winPercent) ? [[move, roundToTenth(winPercent)] as const] : [],
  )
  return Object.fromEntries(known)
}

function merge(...lists: (readonly string[])[]): string[] {
  // The first occurrence sets the place, so moves accepted earlier stay in front.
  return [...new Set(lists.flat())]
}

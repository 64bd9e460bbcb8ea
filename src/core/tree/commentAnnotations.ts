import type { EngineMove } from '@/core/evaluation/engineMoves'
import type { EngineScore, ScoreInfo } from '@/core/evaluation/score'

/** "#count,centipawns,depth#" at the start of a comment. */
export const SCORE_PREFIX_PATTERN = /^\s*#(\d+),(-?\d+),(\d+)#/

/** "[%eval 0.35,20]" or "[%eval #-4]": pawns or a mate, then perhaps the depth. */
export const EVAL_ANNOTATION_PATTERN =
  /\[%eval\s+(?:#([+-]?\d+)|([+-]?(?:\d+(?:\.\d+)?|\.\d+)))(?:,(\d+))?\]/i

/**
 * "[%moves h2e2:30,b0c2:#5]". One blank and no bracket inside: else a long text that never closes
 * its brackets would be read again from every place in it.
 */
export const MOVES_ANNOTATION_PATTERN = /\[%moves\s([^[\]]+)\]/i

/** Removes a span of a text and leaves one blank or line break where white space stood around it. */
export function cutCommentSpan(text: string, start: number, end: number): string {
  const before = text.slice(0, start)
  const after = text.slice(end)
  const head = before.trimEnd()
  const tail = after.trimStart()
  if (!head) return tail
  if (!tail) return head
  const gap = before.slice(head.length) + after.slice(0, after.length - tail.length)
  if (!gap) return before + after
  return head + (gap.includes('\n') ? '\n' : ' ') + tail
}

function cutMatch(comment: string, match: RegExpExecArray): string {
  return cutCommentSpan(comment, match.index, match.index + match[0].length)
}

/** Takes a score out of a comment; when it holds one in both forms, "[%eval]" counts. */
export function parseScoreAnnotation(comment: string | null | undefined): {
  comment: string
  scoreInfo: ScoreInfo | null
} {
  let rest = comment ?? ''
  let scoreInfo: ScoreInfo | null = null

  const prefix = SCORE_PREFIX_PATTERN.exec(rest)
  if (prefix) {
    scoreInfo = { depth: Number(prefix[3]), score: { cp: Number(prefix[2]) } }
    rest = cutMatch(rest, prefix)
  }

  const evaluation = EVAL_ANNOTATION_PATTERN.exec(rest)
  if (evaluation) {
    const [, mate, pawns, depth] = evaluation
    const score = mate ? { mate: Number(mate) } : { cp: Math.round(Number(pawns) * 100) }
    scoreInfo = { depth: Number(depth ?? 0), score }
    rest = cutMatch(rest, evaluation)
  }
  return { comment: rest, scoreInfo }
}

function parseMoveScore(text: string): EngineScore | null {
  const isMate = text.startsWith('#')
  const digits = isMate ? text.slice(1) : text
  if (!/^[+-]?\d+$/.test(digits)) return null
  return isMate ? { mate: Number(digits) } : { cp: Number(digits) }
}

function parseMoveEntry(entry: string): EngineMove[] {
  const colon = entry.indexOf(':')
  const move = entry.slice(0, Math.max(colon, 0)).trim()
  return move ? [{ move, score: parseMoveScore(entry.slice(colon + 1).trim()) }] : []
}

/** Takes a list of candidate moves out of a comment. */
export function parseMovesAnnotation(comment: string | null | undefined): {
  comment: string
  engineMoves: EngineMove[] | null
} {
  const text = comment ?? ''
  const annotation = MOVES_ANNOTATION_PATTERN.exec(text)
  if (!annotation) return { comment: text, engineMoves: null }
  const engineMoves = annotation[1].split(',').flatMap(parseMoveEntry)
  return {
    comment: cutMatch(text, annotation),
    engineMoves: engineMoves.length > 0 ? engineMoves : null,
  }
}

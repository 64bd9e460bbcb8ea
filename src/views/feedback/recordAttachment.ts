/*
 * Turns a game into text small enough to go along with a message, and words its size and beginning
 * for display. The complete game is tried first and the main line second, each with the current
 * position appended. A writer that throws counts as one that wrote nothing, so the next kind still
 * gets its turn.
 */
import { utf8Size } from '@/services/utf8'
import type { FeedbackGame } from '@/stores/feedbackGame'

const LARGEST_RECORD = 256 * 1024
const PREVIEW_LINES = 6
const PREVIEW_WIDTH = 120

export interface AttachedRecord {
  ok: true
  kind: 'full' | 'mainline'
  text: string
  bytes: number
}

type RecordAttachment = AttachedRecord | { ok: false; reason: 'tooLarge' | 'empty' }

/** The whole game with the position on the board; its main line alone where the whole is too large. */
export function buildRecordAttachment(game: FeedbackGame): RecordAttachment {
  const position = `{Current position | FEN: ${game.fen} | ply: ${game.ply}}`
  // Tells the two failures apart: something was written but did not fit, or nothing was written at
  // all.
  let isWritten = false
  for (const kind of ['full', 'mainline'] as const) {
    const record = write(game[kind])
    if (!record) continue
    isWritten = true
    const text = `${record}\n${position}\n`
    // Measured with the position line included, and in bytes, since a Chinese character takes
    // three in UTF-8.
    const bytes = utf8Size(text)
    if (bytes <= LARGEST_RECORD) return { ok: true, kind, text, bytes }
  }
  return { ok: false, reason: isWritten ? 'tooLarge' : 'empty' }
}

export const LARGEST_RECORD_LABEL = sizeLabel(LARGEST_RECORD)

export function sizeLabel(bytes: number): string {
  // Rounded to one decimal: 1536 / 1024 gives "1.5 KB".
  return bytes < 1024 ? `${bytes} B` : `${Math.round((bytes / 1024) * 10) / 10} KB`
}

/** The beginning of the record, for the user to see what goes along. */
export function previewOf(text: string): string {
  const lines = text.split('\n')
  const shown = lines
    .slice(0, PREVIEW_LINES)
    .map((line) => (line.length > PREVIEW_WIDTH ? `${line.slice(0, PREVIEW_WIDTH)}…` : line))
  return [...shown, ...(lines.length > PREVIEW_LINES ? ['…'] : [])].join('\n')
}

function write(writer: () => string): string {
  try {
    // Text of nothing but white space becomes empty here, which the caller skips.
    return writer().trimEnd()
  } catch (error) {
    console.warn('[feedback] The game could not be written', error)
    return ''
  }
}

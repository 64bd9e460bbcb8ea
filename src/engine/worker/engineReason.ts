import { cutToUtf8Size } from '@/services/utf8'
import type { ReasonClass } from './messages'

const MAX_REASON_BYTES = 384
const TELLS_A_REASON =
  /reason:|ERROR|bad_alloc|out of memory|failed to allocate|memory access out of bounds/i
const BAD_WEIGHTS =
  /(network|evaluation|nnue).*(not (loaded|found|compatible)|failed|invalid|incompatible|corrupt)/is

export interface EngineReason {
  reason: string
  reasonClass: ReasonClass
}

export const NO_REASON: EngineReason = { reason: '', reasonClass: 'unknown' }

/** Takes the user's positions and what stands behind "?" in addresses out of a text. */
export function redactEngineText(text: string): string {
  return text
    .replace(/\bposition\s.*?(?=reason:|$)/gis, 'position [redacted] ')
    .replace(/(https?:\/\/[^\s'"?]+)\?[^\s'"]*/g, '$1')
}

/**
 * The reason that is known after another text of failure. One that nobody can classify doesn't hide
 * one that is classified.
 */
export function classifyEngineReason(text: string, known: EngineReason): EngineReason {
  if (!TELLS_A_REASON.test(text)) return known
  const told = /reason:\s*(.*)$/is.exec(text)?.[1]
  const reason = cutToUtf8Size(redactEngineText(told ?? text), MAX_REASON_BYTES)
  const reasonClass = classOf(reason)
  const replaces =
    told !== undefined || reasonClass !== 'unknown' || known.reasonClass === 'unknown'
  return replaces ? { reason, reasonClass } : known
}

function classOf(reason: string): ReasonClass {
  if (/bad_alloc|out of memory|failed to allocate/i.test(reason)) return 'oom'
  if (BAD_WEIGHTS.test(reason)) return 'nnue_invalid'
  const isRefusal = /invalid command|invalid position|unknown command/i.test(reason)
  return isRefusal ? 'invalid_command' : 'unknown'
}

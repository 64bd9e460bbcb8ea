import { clamp, readNumber } from '@/core/numbers'
import { readStoredSettings } from '@/services/storedSettings'

const MAX_THREADS = 16
const DEFAULT_HASH = 128
const DEFAULT_SECONDS = 1
const DEFAULT_DEPTH = 60

export interface AssistantSettings {
  /** Name and value of every option, in the order in which the engine gets them. */
  options: [name: string, value: string][]
  movetimeMs: number
  depth: number
}

/** What the application's settings say, in the bounds that hold for the assistant's. */
export function readAssistantSettings(isSingleThreaded: boolean): AssistantSettings {
  const engine = readStoredSettings('engine_settings')
  const thinking = readStoredSettings('thinking_settings')
  const cores = Math.min(MAX_THREADS, navigator.hardwareConcurrency || 1)
  return {
    options: [
      ['Threads', isSingleThreaded ? 1 : clamp(numberOr(1, engine.Threads), 1, cores)],
      ['Hash', clamp(numberOr(DEFAULT_HASH, engine.Hash), 16, 512)],
      ['MultiPV', engine.MultiPV ?? 1],
      ['Skill Level', engine['Skill Level'] ?? 20],
      ['Repetition Rule', engine['Repetition Rule'] ?? 'AsianRule'],
      ['Sixty Move Rule', engine['Sixty Move Rule'] ?? false],
      ['Mate Threat Depth', engine['Mate Threat Depth'] ?? 6],
      ['ScoreType', engine.ScoreType ?? 'Elo'],
    ].map(([name, value]) => [String(name), String(value)]),
    movetimeMs: clamp(Math.round(numberOr(DEFAULT_SECONDS, thinking.movetime) * 1000), 50, 600_000),
    depth: clamp(Math.round(numberOr(DEFAULT_DEPTH, thinking.depth)), 1, 255),
  }
}

/** Zero says nothing here, as a text that is no number. */
function numberOr(fallback: number, value: unknown): number {
  return readNumber(value) || fallback
}

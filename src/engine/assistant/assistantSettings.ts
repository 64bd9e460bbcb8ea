import { clamp, readNumber } from '@/core/numbers'
import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import { readStoredJson } from '@/services/keyValueStorage'

/** Read as text: the settings' store would bring the whole application into this page. */
const SETTINGS_KEY = 'pikafish_settings'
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
  const stored = readStoredJson(SETTINGS_KEY)
  const engine = objectAt(stored, 'engine_settings')
  const thinking = objectAt(stored, 'thinking_settings')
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

function objectAt(stored: unknown, key: string): JsonObject {
  const value = isJsonObject(stored) ? stored[key] : undefined
  return isJsonObject(value) ? value : {}
}

/** Zero says nothing here, as a text that is no number. */
function numberOr(fallback: number, value: unknown): number {
  return readNumber(value) || fallback
}

/*
 * Keeps one list of answers for the users of this device: adding and forgetting both read it from
 * storage, build a new list and write that back whole.
 */
import { isJsonObject } from '@/core/records/jsonValue'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'

const KEY = 'QIVORA_STUDY_ANSWERS'
const MOST_KEPT = 500

/** An answer that the server may not have heard of yet. */
export interface AnswerReport {
  id: string
  owner: string
  cardId: string
  correct: boolean
  /** By this device's clock. */
  givenAt?: number
}

/** Answers whether the device keeps it. */
export function keepAnswer(report: AnswerReport): boolean {
  return keep([...readKept(), report])
}

export function forgetAnswer(id: string): void {
  keep(readKept().filter((kept) => kept.id !== id))
}

export function waitingAnswers(userId: string | undefined): AnswerReport[] {
  // Without a user nothing matches, since each kept owner is a string.
  return readKept().filter(({ owner }) => owner === userId)
}

function keep(reports: readonly AnswerReport[]): boolean {
  // The oldest go first: of 501 answers, the first is dropped.
  return writeStoredJson(KEY, reports.slice(-MOST_KEPT))
}

function readKept(): AnswerReport[] {
  const kept = readStoredJson(KEY)
  // Entries of another shape are skipped here, and so vanish with the next write.
  return Array.isArray(kept) ? kept.filter(isAnswerReport) : []
}

function isAnswerReport(value: unknown): value is AnswerReport {
  if (!isJsonObject(value)) return false
  const { id, owner, cardId, correct } = value
  return (
    [id, owner, cardId].every((part) => typeof part === 'string') && typeof correct === 'boolean'
  )
}

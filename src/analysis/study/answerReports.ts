import { storeToRefs } from 'pinia'
import { isJsonObject } from '@/core/records/jsonValue'
import { isUnauthorized } from '@/services/httpRequest'
import { readStoredJson, writeStoredJson } from '@/services/keyValueStorage'
import { accountTicket } from '@/services/records/accountTicket'
import { apiDone } from '@/services/records/apiData'
import { isUnanswered, LibraryError } from '@/services/records/libraryError'
import { studyApi } from '@/services/records/studyApi'
import { useAuthStore } from '@/stores/auth'

const KEY = 'QIVORA_STUDY_ANSWERS'
const MOST_KEPT = 500

/** An answer that the server may not have heard of yet. */
interface AnswerReport {
  id: string
  owner: string
  cardId: string
  correct: boolean
  /** By this device's clock. */
  givenAt?: number
}

const underWay = new Map<string, Promise<void>>()

/** Answers whether the server has heard of it. What doesn't reach it stays on the device for `sendWaitingAnswers`. */
export async function reportAnswer(cardId: string, correct: boolean): Promise<boolean> {
  const owner = useAuthStore().user?.id ?? ''
  const report = { id: crypto.randomUUID(), owner, cardId, correct, givenAt: Date.now() }
  // First, since the page may be closed at any moment.
  const isKept = keep([...readKept(), report])
  try {
    await send(report)
    return true
  } catch (error) {
    if (isKept && maySucceedLater(error)) return false
    throw error
  }
}

/**
 * Sends what the user answered without a connection or just before the page was closed. Answers whether
 * there was any; fails while there is still no reply.
 */
export async function sendWaitingAnswers(): Promise<boolean> {
  const auth = useAuthStore()
  const checkAccount = accountTicket(storeToRefs(auth).session)
  const waiting = readKept().filter(({ owner }) => owner === auth.user?.id)
  for (const report of waiting) {
    await send(report).catch((error: unknown) => {
      if (maySucceedLater(error)) throw error
    })
    checkAccount()
  }
  return waiting.length > 0
}

function send(report: AnswerReport): Promise<void> {
  const sending = underWay.get(report.id) ?? sendNow(report)
  underWay.set(report.id, sending)
  return sending
}

async function sendNow({ id, cardId, correct, givenAt }: AnswerReport): Promise<void> {
  const forget = () => keep(readKept().filter((kept) => kept.id !== id))
  try {
    await apiDone(studyApi.answer(cardId, correct, secondsSince(givenAt)))
    forget()
  } catch (error) {
    if (!maySucceedLater(error)) forget()
    throw error
  } finally {
    underWay.delete(id)
  }
}

/** Nothing for a moment ago, nor where the clock was set back meanwhile. */
function secondsSince(time?: number): number | undefined {
  const seconds = Math.floor((Date.now() - (time ?? Date.now())) / 1000)
  return seconds > 0 ? seconds : undefined
}

function maySucceedLater(error: unknown): boolean {
  const hasSessionEnded = error instanceof LibraryError && isUnauthorized(error.cause)
  return hasSessionEnded || isUnanswered(error)
}

function keep(reports: readonly AnswerReport[]): boolean {
  return writeStoredJson(KEY, reports.slice(-MOST_KEPT))
}

function readKept(): AnswerReport[] {
  const kept = readStoredJson(KEY)
  return Array.isArray(kept) ? kept.filter(isAnswerReport) : []
}

function isAnswerReport(value: unknown): value is AnswerReport {
  if (!isJsonObject(value)) return false
  const { id, owner, cardId, correct } = value
  return (
    [id, owner, cardId].every((part) => typeof part === 'string') && typeof correct === 'boolean'
  )
}

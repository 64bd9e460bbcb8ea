import { storeToRefs } from 'pinia'
import { isUnauthorized } from '@/services/httpRequest'
import { accountTicket } from '@/services/records/accountTicket'
import { apiDone } from '@/services/records/apiData'
import { isUnanswered, LibraryError } from '@/services/records/libraryError'
import { studyApi } from '@/services/records/studyApi'
import { useAuthStore } from '@/stores/auth'
import { type AnswerReport, forgetAnswer, keepAnswer, waitingAnswers } from './waitingAnswers'

const underWay = new Map<string, Promise<void>>()

/** Answers whether the server has heard of it. What doesn't reach it stays on the device for `sendWaitingAnswers`. */
export async function reportAnswer(cardId: string, correct: boolean): Promise<boolean> {
  const owner = useAuthStore().user?.id ?? ''
  const report = { id: crypto.randomUUID(), owner, cardId, correct, givenAt: Date.now() }
  const before = waitingAnswers(owner)
  // First, since the page may be closed at any moment.
  const isKept = keepAnswer(report)
  try {
    // In their order: one of them may be about the same card.
    await sendAll(before)
    await send(report)
    return true
  } catch (error) {
    if (isKept && isWorthKeeping(error)) return false
    throw error
  }
}

/**
 * Sends what the user answered without a connection or just before the page was closed. Answers whether
 * there was any; fails while there is still no reply.
 */
export async function sendWaitingAnswers(): Promise<boolean> {
  const waiting = waitingAnswers(useAuthStore().user?.id)
  await sendAll(waiting)
  return waiting.length > 0
}

async function sendAll(reports: readonly AnswerReport[]): Promise<void> {
  const checkAccount = accountTicket(storeToRefs(useAuthStore()).session)
  for (const report of reports) {
    // One that always fails must not stop the others, or the practice behind them.
    await send(report).catch((error: unknown) => {
      if (isOutOfReach(error)) throw error
    })
    checkAccount()
  }
}

function send(report: AnswerReport): Promise<void> {
  const sending = underWay.get(report.id) ?? sendNow(report)
  underWay.set(report.id, sending)
  return sending
}

async function sendNow({ id, cardId, correct, givenAt }: AnswerReport): Promise<void> {
  try {
    await apiDone(studyApi.answer(cardId, correct, secondsSince(givenAt)))
    forgetAnswer(id)
  } catch (error) {
    if (!isWorthKeeping(error)) forgetAnswer(id)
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

/** A card that is gone is refused without a word. The server may also have failed, or its disk is full. */
function isWorthKeeping(error: unknown): boolean {
  return error instanceof LibraryError && (error.userMessage !== '' || error.cause !== undefined)
}

function isOutOfReach(error: unknown): boolean {
  const hasSessionEnded = error instanceof LibraryError && isUnauthorized(error.cause)
  return hasSessionEnded || isUnanswered(error)
}

import { storeToRefs } from 'pinia'
import { accountTicket } from '@/services/records/accountTicket'
import { isUnanswered } from '@/services/records/libraryError'
import { useAuthStore } from '@/stores/auth'

/** How long to wait before each further try when the network is gone. */
const RETRIES_MS = [1000, 4000, 15_000]
const STOP_POLL_MS = 250

/** Makes a request of an import, more than once where it has to. */
export type Insist = <Answer>(ask: () => Promise<Answer>) => Promise<Answer>

/**
 * Tries again while the network is gone. Nothing reaches the library of somebody who has signed in
 * meanwhile.
 */
export function insistUntil(shouldStop: () => boolean): Insist {
  const checkAccount = accountTicket(storeToRefs(useAuthStore()).session)

  async function pause(wait: number): Promise<void> {
    for (let left = wait; left > 0 && !shouldStop(); left -= STOP_POLL_MS) {
      await new Promise((resolve) => setTimeout(resolve, STOP_POLL_MS))
    }
  }

  return async (ask) => {
    for (const wait of RETRIES_MS) {
      checkAccount()
      try {
        return await ask()
      } catch (error) {
        if (!isUnanswered(error)) throw error
        await pause(wait)
        if (shouldStop()) throw error
      }
    }
    checkAccount()
    return ask()
  }
}

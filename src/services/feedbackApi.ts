import { apiClient } from './apiClient'

/** Pictures take their time on a slow line. */
const TIMEOUT_MS = 60_000

export const feedbackApi = {
  send: (form: FormData) => apiClient.post('/feedback', form, { timeoutMs: TIMEOUT_MS }),
}

// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { serve } from '../../tests/support/serve'
import { apiClient, onUpgradeRequired, reportConnectionFailuresTo } from './apiClient'

it('tells of lost requests, but not of cancelled ones', async () => {
  const lost = vi.fn()
  reportConnectionFailuresTo(lost)
  serve(() => new TypeError('Failed to fetch'))
  // The signal is aborted before the request starts, so the failure has no response and the code
  // ERR_CANCELED, which `reportFailure` keeps from the watcher.
  const cancelled = apiClient.get('/a', { signal: AbortSignal.abort() })
  await expect(cancelled).rejects.toMatchObject({ code: 'ERR_CANCELED' })
  expect(lost).not.toHaveBeenCalled()
  await expect(apiClient.get('/a')).rejects.toMatchObject({ code: 'ERR_NETWORK' })
  expect(lost).toHaveBeenCalledOnce()
})

it('hands a required update to its listeners', async () => {
  const listener = vi.fn()
  // Listeners add up and can't be removed, so this one stays registered for the tests below.
  onUpgradeRequired(listener)
  const update = { latest_build: 7 }
  serve(() => ({ status: 426, body: { code: 1, msg: '', data: { update } } }))
  // Telling the listeners doesn't swallow the error: `send` still rejects for the caller.
  await expect(apiClient.get('/a')).rejects.toThrow()
  expect(listener).toHaveBeenCalledWith({ update })
})

it('takes a foreign page in the place of a reply for a failure', async () => {
  // The page arrives as a reply, and only the `isServerReply` check in `sendOnce` turns it into an
  // error.
  serve(() => ({ body: '<html>Please sign in to the hotel network</html>' }))
  await expect(apiClient.get('/a')).rejects.toMatchObject({ code: 'ERR_BODY' })
})

it('leaves absent query values out and repeats the key of a list', async () => {
  const { paths } = serve(() => ({}))
  await apiClient.get('/x', { params: { a: null, b: undefined, c: '', d: [1, 2] } })
  // The empty string counts as a value and stays as `c=`; only null and undefined drop out.
  expect(paths()).toEqual(['/x?c=&d=1&d=2'])
})

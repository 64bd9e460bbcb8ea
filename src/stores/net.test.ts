// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { apiClient } from '@/services/apiClient'
import { serve } from '../../tests/support/serve'
import { useNetStore } from './net'

it('looks for the server itself after a request that found none', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const net = useNetStore()
  const { paths } = serve(() => new TypeError('Failed to fetch'))
  await expect(apiClient.get('/a')).rejects.toThrow()
  // The failed request alone doesn't turn the store offline. That takes a failed probe, which
  // waits for a timer.
  expect(net.online).toBe(true)
  await vi.advanceTimersToNextTimerAsync()
  // The second path is the probe that the monitor sent by itself.
  expect(paths()).toEqual(['/a', '/health'])
  expect(net.online).toBe(false)
})

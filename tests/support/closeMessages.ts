import { afterAll, vi } from 'vitest'

/** A message goes by itself after two seconds, and breaks off when its page is gone by then. */
afterAll(async () => {
  if (typeof document === 'undefined' || !document.querySelector('.van-toast')) return
  vi.useRealTimers()
  const { closeToast } = await import('vant')
  closeToast(true)
  await new Promise((resolve) => setTimeout(resolve, 100))
})

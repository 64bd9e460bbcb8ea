// @vitest-environment happy-dom
import { showFailToast, showToast } from 'vant'
import { expect, test, vi } from 'vitest'
import { speakToasts } from './speakToasts'

test.each([showToast, showFailToast])(
  'a message reaches those who have the page read to them',
  async (show) => {
    speakToasts()
    show({ message: 'Saved' })
    await vi.waitFor(() => {
      // Every run adds another region to the same page, so the last one belongs to this run.
      const region = [...document.querySelectorAll('[role=status]')].at(-1)
      expect(region?.textContent).toBe('Saved')
      // The message must stand there as plain text, without the role of a dialog.
      expect(region?.querySelector('[role=dialog]')).toBeNull()
    })
  },
)

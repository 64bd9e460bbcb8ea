/*
 * Sends touch events to a page through a DevTools session, so that a test decides when one finger
 * lands, moves and lifts.
 */
import type { Page } from 'playwright-core'

export interface Spot {
  x: number
  y: number
}

export type Finger = Awaited<ReturnType<typeof fingerOn>>

/** A finger that can stay on the page, unlike a tap. */
export async function fingerOn(page: Page) {
  const session = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: Spot[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  return {
    down: ({ x, y }: Spot) => touch('touchStart', [{ x, y }]),
    move: ({ x, y }: Spot) => touch('touchMove', [{ x, y }]),
    // The protocol wants a `touchEnd` to carry no points.
    up: () => touch('touchEnd', []),
  }
}

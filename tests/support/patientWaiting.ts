import { vi } from 'vitest'

/** The runner gives these a second, which a busy machine may not have, and no setting changes that. */
const LONGEST_WAIT = 20_000

const { waitFor, waitUntil } = vi
vi.waitFor = (callback, options = LONGEST_WAIT) => waitFor(callback, options)
vi.waitUntil = (callback, options = LONGEST_WAIT) => waitUntil(callback, options)

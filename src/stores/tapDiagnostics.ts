/*
 * Joins recorded tap events with details of the page in a JSON file and hands it to the platform
 * as a download. The event ring, the start time and the view state belong to the store, and
 * exportLog reads them when it is called.
 */
import { defineStore } from 'pinia'
import { platform } from '@/services/platform'
import { createEventRing } from '@/ui/taps/tapEventRing'

const COVERAGE = {
  listenerTracking:
    'Tracked are mouse listeners added after the probe was installed, handlers of the component framework and native controls.',
  domScanLimit: 160,
  domWindowAfterUpMs: 100,
  clickWaitMs: 650,
  observerCanAffectLayoutTiming: true,
}

/**
 * A log of the taps that went wrong on a touch device, for the user to save. While it isn't enabled
 * it watches no view and no screen offers it.
 */
export const useTapDiagnosticsStore = defineStore('tapDiagnostics', () => {
  const enabled: boolean = false
  const errors = ''
  const startedAt = new Date().toISOString()
  // performance.now() isn't moved by changes of the system clock, unlike the ISO times in the
  // exported file.
  const ring = createEventRing({ now: () => performance.now() })
  const viewState = {}

  function start(): void {}

  function bindView(_view: unknown): void {}

  function unbindView(): void {}

  async function persist(): Promise<void> {}

  async function stop(): Promise<void> {
    unbindView()
    await persist()
  }

  async function exportLog(): Promise<void> {
    // This has to come before ring.snapshot() is read, or the entry would miss the file.
    ring.record('user-export', { state: viewState })
    await persist()
    const exportedAt = new Date().toISOString()
    // The ring's snapshot is spread last, so a key it shared with the fields above would replace
    // theirs.
    const snapshot = {
      schema: 1,
      diagnosticBuild: 'ios-tap-20261004-v1',
      startedAt,
      exportedAt,
      identity: {},
      activeBundle: null,
      userAgent: navigator.userAgent,
      viewport: [window.innerWidth, window.innerHeight, window.devicePixelRatio],
      state: viewState,
      coverage: COVERAGE,
      ...ring.snapshot(),
    }
    const file = new Blob([JSON.stringify(snapshot, null, 2)], { type: 'application/json' })
    // Colons aren't allowed in file names on some systems: 12:30:05.120Z becomes 12-30-05-120Z.
    platform.downloadBlob(file, `tap-${exportedAt.replace(/[:.]/g, '-')}.json`)
  }

  return { enabled, errors, start, bindView, unbindView, exportLog, persist, stop }
})

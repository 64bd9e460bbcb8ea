/*
 * Links the sentinel's judgement to the start of the engine and to those who should hear of it.
 * Judging comes first and hands back the verdict with the Hash ceiling; the caller applies both to
 * its settings, then passes the verdict on with the Hash that resulted. A kill reaches the
 * console, the user and telemetry, an interruption telemetry alone, a stale page just the console,
 * and a clean verdict nobody.
 */
import { showToast } from 'vant'
import { nextTick } from 'vue'
import { translate } from '@/locales'
import { Telemetry } from '@/services/telemetry'
import {
  type MemorySettings,
  type StartupVerdict,
  engineSentinel,
} from '../sentinel/engineSentinel'

const TOAST_MS = 5000

type KillVerdict = Extract<StartupVerdict, { status: 'kill' }>

export interface StartupJudgement {
  verdict: StartupVerdict
  /** Megabytes. */
  hashCeiling: number
}

/** Asks what became of the page before this one. No fault of the sentinel keeps the engine from starting. */
export function judgeLastStart(settings: MemorySettings): StartupJudgement {
  try {
    engineSentinel.attachLifecycle()
    const verdict = engineSentinel.checkStartup(settings)
    // Must be read after checkStartup, since a kill verdict may lower the stored size that the
    // ceiling is computed from.
    return { verdict, hashCeiling: engineSentinel.hashCeiling() }
  } catch (error) {
    console.warn('[sentinel] the last start could not be judged', error)
    // Infinity sets no cap, so the settings stay as they are.
    return { verdict: { status: 'clean' }, hashCeiling: Infinity }
  }
}

/** `hash` is the size that the engine is given now. */
export function reportStartupVerdict(verdict: StartupVerdict, hash: number): void {
  switch (verdict.status) {
    case 'kill':
      reportKill(verdict, hash)
      break
    case 'interrupted':
      Telemetry.report(
        'engine_diag',
        'startup_interrupted',
        'initialization interrupted; settings unchanged',
        { survivedMs: verdict.survivedMs },
      )
      break
    case 'stale':
      console.info(
        `[sentinel] the last page lived ${verdict.survivedMs} ms after the engine took its memory, no penalty applies`,
      )
      break
  }
}

/**
 * `newHash` can be below the verdict's own: a kill at 300 MB proposes 128, but an earlier one at
 * 100 caps Hash at 64, and 64 is reported.
 */
function reportKill(verdict: KillVerdict, newHash: number): void {
  const { survivedMs, prevHash, prevThreads, newThreads, strikes, pending, target } = verdict
  console.warn(
    `[sentinel] the page vanished ${survivedMs} ms after Hash ${prevHash} MB, now Hash ${newHash} MB and ${newThreads} threads`,
  )
  const text =
    target === 'threads'
      ? translate('gui.sentinelKillThreads', { n: newThreads })
      : translate('gui.sentinelKillHash', { n: newHash })
  // The toast waits for Vue's next DOM update; the telemetry below doesn't wait for it.
  void nextTick(() => showToast({ message: text, duration: TOAST_MS }))
  Telemetry.report(
    'engine_fail',
    'suspected_kill',
    `tab vanished ${survivedMs}ms after setoption Hash ${prevHash}MB (repeated interrupted initialization)`,
    {
      prevHash,
      prevThreads,
      newHash,
      newThreads,
      strikes,
      survivedMs,
      tier: pending.tier,
      wasmType: pending.wasmType,
      ...engineSentinel.environmentContext(),
    },
  )
}

/*
 * Turns reports into JSON events and hands them to sendEvent. Each report passes whenAllowed,
 * which ends it with null for an automated browser, without consent or on an exception. General
 * reports are then joined with shared and page facts, while diagnostics and captcha runs bring
 * their own context; each event gets a random reference and the page's session id. The keys of
 * past events and the shared context are module state that lasts as long as the page, so fields
 * given to setContext reach only events built afterwards.
 */
import { readonly, ref } from 'vue'
import { BUILD_ID } from './buildInfo'
import { telemetryConsentGate } from './consent'
import { platform } from './platform'
import { readDeviceId } from './telemetry/deviceId'
import { fitDiagnosticContext } from './telemetry/diagnosticContext'
import {
  type Facts,
  isInstalledDisplay,
  isPageUnloading,
  readPageFacts,
  readPlatformFacts,
} from './telemetry/pageFacts'
import { randomRef } from './randomRef'
import { sendEvent } from './telemetry/sendEvent'
import { textScaleFacts } from './textScale'
import { cutToUtf8Size, utf8Size } from './utf8'

const MAX_MESSAGE_LENGTH = 1000
const MAX_DIAGNOSTIC_BYTES = 6144
const MAX_DIAGNOSTIC_MESSAGE_BYTES = 256
const ASSET_FAILURE_DELAY_MS = 500

/**
 * Only "bot" must end a word, as in "Examplebot/2.1"; the other names match anywhere, in upper or
 * lower case.
 */
const AUTOMATED_BROWSER = /bot\b|spider|crawler|headless|phantomjs|slurp|lighthouse|pagespeed/i
/** Faults of browsers and of what they inject, which no version of this page can mend. */
const FOREIGN_FAULTS = [/zaloJSV2/, /^Script error\.?$/, /ResizeObserver loop/]

export interface CaptchaReport {
  attempt: string
  scene: string
  mode: string
  result: string
  elapsedMs: number
  reason?: string
  solveMs?: number
}

interface TelemetryEvent {
  type: string
  stage: string | null
  message: string | null
  eventKey?: string
  ctx: object
}

const sessionId = randomRef(8)
const lastRef = ref('')
/**
 * Never cleared: a failure that repeats stays silent until the page is loaded anew.
 */
const sentKeys = new Set<string>()
let sharedContext: Facts | null = null

/** Tells the server what goes wrong in the field. Nothing here throws or waits. */
export const Telemetry = {
  /** Reference of the last engine or script failure, for a user to quote. */
  lastRef: readonly(lastRef),

  /** Answers the event's reference, or null when nothing was sent. */
  report(
    type: string,
    stage: string | null = null,
    message: string | null = null,
    ctx: Facts = {},
  ): string | null {
    return whenAllowed(() => {
      const text = message?.slice(0, MAX_MESSAGE_LENGTH) ?? null
      if (type === 'fatal' && FOREIGN_FAULTS.some((fault) => fault.test(text ?? ''))) return null
      // isFirst stores the key while checking it, so it comes after the filter for foreign faults
      // and is asked once per event. Recognition goes past it, and each run counts.
      if (type !== 'recognition' && !isFirst(type, stage, text)) return null

      const clientRef = randomRef(6)
      if (type === 'engine_fail' || type === 'fatal') lastRef.value = clientRef
      // The context is read now, so an event whose sending is delayed still describes the moment
      // of the failure.
      const event = { type, stage, message: text, ctx: contextOf(ctx) }
      if (type === 'engine_fail' && text?.startsWith('asset load failed')) {
        sendUnlessLeaving(event, clientRef)
      } else {
        send(event, clientRef)
      }
      return clientRef
    })
  },

  reportDiagnostic(type: string, stage: string | null, eventKey: string, ctx: Facts): void {
    if (type !== 'engine_diag' && type !== 'engine_stats') return
    whenAllowed(() => {
      const isStart = type === 'engine_diag' && stage === 'start'
      // The start report may carry 4096 bytes of context, the others 1024. The fitting works on a
      // copy, so the caller's ctx stays whole.
      const fitted = fitDiagnosticContext(ctx, isStart ? 4096 : 1024)
      if (!fitted) return null

      const message = isStart ? diagnosticMessage(ctx.reason || ctx.trigger) : null
      // This limit covers the whole event and leaves room around a 4096-byte context for the
      // message and the other fields; send drops a larger body silently.
      send({ type, stage, message, eventKey, ctx: fitted }, randomRef(6), MAX_DIAGNOSTIC_BYTES)
      return null
    })
  },

  /** Every run counts, also one that ends like the one before. */
  reportCaptcha(stage: string, report: CaptchaReport): void {
    whenAllowed(() => {
      const ctx = { ...report, build: BUILD_ID, platform: platform.PLATFORM_NAME }
      send({ type: 'captcha', stage, message: null, ctx }, randomRef(6))
      return null
    })
  },

  reportVisit(uid: string | null = null, stage: string | null = null): string | null {
    // Facts that can't be read leave an empty context instead of stopping the visit. Without a
    // message the duplicate key is type and stage, so each stage is reported once per page load.
    return Telemetry.report('visit', stage, null, guarded(() => visitFacts(uid)) ?? {})
  },

  markReady(ctx: Facts = {}): void {
    Telemetry.report('engine_ready', null, null, ctx)
  },

  /** Adds to what every later event carries. */
  setContext(fields: Facts): void {
    guarded(() => {
      // Starting from sharedFacts makes sure that the platform facts are read first; with only the
      // new fields stored, the later ??= would find a value and skip them.
      sharedContext = { ...sharedFacts(), ...fields }
      return null
    })
  },

  diagnosticBase() {
    const { build, engine, pwa } = sharedFacts()
    return { build, engine, pwa }
  },
}

/**
 * Catches only what the step throws before it returns, which is why a send delayed by a timer
 * needs a guard of its own.
 */
function guarded<Result>(step: () => Result): Result | null {
  try {
    return step()
  } catch {
    return null
  }
}

/** Nothing is reported by automated browsers and crawlers, nor without the user's consent. */
function whenAllowed<Result>(step: () => Result): Result | null {
  // The permission check runs inside the guard too, so an exception in it counts as a refusal.
  return guarded(() => (mayReport() ? step() : null))
}

function sharedFacts(): Facts {
  sharedContext ??= readPlatformFacts()
  return sharedContext
}

function contextOf(ctx: Facts): Facts {
  // Later spreads win: the caller's fields replace page facts of the same name, and those replace
  // shared ones.
  return { ...sharedFacts(), ...readPageFacts(), ...ctx }
}

function isFirst(type: string, stage: string | null, message: string | null): boolean {
  // Messages that differ only after 120 characters count as the same failure. A fatal "x" without
  // a stage gives the key "fatal||x".
  const key = `${type}|${stage ?? ''}|${(message ?? '').slice(0, 120)}`
  if (sentKeys.has(key)) return false
  sentKeys.add(key)
  return true
}

function mayReport(): boolean {
  if (navigator.webdriver || AUTOMATED_BROWSER.test(navigator.userAgent)) return false
  return telemetryConsentGate()
}

function send(event: TelemetryEvent, clientRef: string, maxBytes = Infinity): void {
  const body = JSON.stringify({ ...event, clientRef, sessionId })
  if (utf8Size(body) <= maxBytes) sendEvent(body)
}

/** A page that is being left stops its downloads; that is no failure. */
function sendUnlessLeaving(event: TelemetryEvent, clientRef: string): void {
  setTimeout(() => {
    if (!isPageUnloading()) guarded(() => send(event, clientRef))
  }, ASSET_FAILURE_DELAY_MS)
}

function diagnosticMessage(reason: unknown): string | null {
  return reason ? cutToUtf8Size(String(reason), MAX_DIAGNOSTIC_MESSAGE_BYTES) : null
}

function visitFacts(uid: string | null): Facts {
  const { deviceId, ephemeral } = readDeviceId()
  return {
    deviceId,
    uid,
    host: window.location.host,
    platform: platform.PLATFORM_NAME,
    pwa: isInstalledDisplay(),
    referrerHost: document.referrer ? new URL(document.referrer).host : null,
    path: window.location.pathname,
    ...(ephemeral ? { ephemeral } : {}),
    ...textScaleFacts(),
  }
}

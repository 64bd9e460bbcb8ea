/*
 * Keeps one identity for the whole page, from which the request headers and the telemetry summary
 * are built. It begins with the browser's defaults and is replaced once the platform has answered.
 * The readers don't wait for that, so whoever needs the platform's values must await
 * loadClientIdentity first.
 */
import { BUILD_ID, BUNDLE_SEQ, WEB_APP_INFO } from './buildInfo'
import { platform } from './platform'
import type { AppInfo } from './platform/adapter'

/** This installation, as the server, the telemetry and the diagnostics know it. */
export interface ClientIdentity {
  platform: string
  version: string
  build: number
  channel: string
  contract: number
  installer: string | null
  os: string
  model: string
  bundleSeq: number
  bundleId: string
  /** null in a browser, which has no installation of its own. */
  installId: string | null
}

export const DEFAULT_CLIENT_IDENTITY: Readonly<ClientIdentity> = {
  ...WEB_APP_INFO,
  bundleSeq: BUNDLE_SEQ,
  bundleId: BUILD_ID,
  installId: null,
}

/**
 * Replaced as a whole, so an object handed out before the load keeps the defaults.
 */
let identity: ClientIdentity = { ...DEFAULT_CLIENT_IDENTITY }
/**
 * Holds the promise instead of a flag: callers that come during the load share it.
 */
let loading: Promise<ClientIdentity> | null = null

/** Loads once for the life of the page and never fails. */
export function loadClientIdentity(): Promise<ClientIdentity> {
  loading ??= readIdentity()
  return loading
}

export function currentClientIdentity(): ClientIdentity {
  return identity
}

export function clientHeaders(): Record<string, string> {
  const headers: Record<string, string> = {
    'X-Client-Platform': identity.platform,
    'X-Client-Build': String(identity.build),
    'X-Client-Version': identity.version,
    'X-Client-Channel': identity.channel,
    'X-Client-Bundle': String(identity.bundleSeq),
    'X-Client-Contract': String(identity.contract),
  }
  // Empty values are left out; with the defaults none of these three headers is sent.
  if (identity.installId) headers['X-Client-Install'] = identity.installId
  if (identity.os) headers['X-Client-OS'] = identity.os
  if (identity.model) headers['X-Client-Model'] = identity.model
  return headers
}

/** The part of the identity that every telemetry event carries. */
export function clientSummary() {
  const { build, version, channel, bundleSeq, contract } = identity
  return {
    platform: identity.platform,
    appBuild: build,
    appVersion: version,
    channel,
    bundleSeq,
    contract,
  }
}

/**
 * A failure ends here and the settled promise stays in `loading`, so the platform isn't asked
 * again before the page reloads.
 */
async function readIdentity(): Promise<ClientIdentity> {
  try {
    identity = identityOf(await platform.getAppInfo())
  } catch (error) {
    console.warn('[clientIdentity] getAppInfo() 失败，使用缺省身份。', error)
  }
  return identity
}

/**
 * An empty string counts as missing too, hence `||` and not `??`. The bundle's fields come from
 * the defaults, never from the platform.
 */
function identityOf(info: AppInfo): ClientIdentity {
  const defaults = DEFAULT_CLIENT_IDENTITY
  return {
    ...defaults,
    platform: info.platform || defaults.platform,
    version: info.version || defaults.version,
    build: positiveNumber(info.build),
    channel: info.channel || defaults.channel,
    contract: positiveNumber(info.contract),
    installer: info.installer || defaults.installer,
    os: info.os || defaults.os,
    model: info.model || defaults.model,
  }
}

/**
 * '412' gives 412; 'dev' and -3 give 0, as NaN > 0 is false as well.
 */
function positiveNumber(value: number | string): number {
  const number = Number(value)
  return number > 0 ? number : 0
}

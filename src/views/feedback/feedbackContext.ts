import type { ClientIdentity } from '@/services/clientIdentity'

interface DeviceFacts {
  identity: ClientIdentity
  userAgent: string
  locale: string
  /** The engine's build; empty while none runs. */
  engineVariant: string
  screen: { width: number; height: number; dpr: number }
}

/** What helps to reproduce a fault on the user's device. */
export function buildFeedbackContext({
  identity,
  userAgent,
  locale,
  engineVariant,
  screen,
}: DeviceFacts) {
  const { platform, version, build, bundleSeq, bundleId, channel, os, model } = identity
  return {
    platform,
    version,
    build,
    bundleSeq,
    bundleId,
    channel,
    os,
    model,
    userAgent,
    locale,
    engine: engineVariant ? { variant: engineVariant } : undefined,
    screen: {
      width: Math.round(screen.width),
      height: Math.round(screen.height),
      dpr: Math.round(screen.dpr * 100) / 100,
    },
  }
}

import type { PlatformAdapter } from './platform/adapter'
import { webPlatform } from './platform/webPlatform'

/** The platform that this build runs on. */
export const platform: PlatformAdapter = webPlatform

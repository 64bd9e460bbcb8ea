const DEFAULT_TTL_SECONDS = 600
const DECLINED_UPDATE_MS = 72 * 60 * 60 * 1000

/** An update of the application, as the server describes it. */
export interface UpdateInfo {
  status?: 'none' | 'optional' | 'required'
  /** "download" for a package, "store" for a page of a store; anything else is a link. */
  mode?: string
  url?: string
  /** Where a desktop shell finds its package. */
  download_url?: string
  sha256?: string
  size?: number
  /** How far the server allows a download in the background: "none", "wifi" or "any". */
  auto_download?: string
  latest_build?: number | string
  latest_version?: string
  notes?: string
}

/** A required update that installs itself. */
export interface ForcedUpdate {
  status: string
  /** In per cent, once it is known. */
  progress?: number | null
}

/** An announcement: a bar over the board, or a dialog. */
export interface Notice {
  id?: string
  style?: string
  repeat?: string
  until?: string
  title?: string
  body?: string
  button_text?: string
  title_i18n?: Record<string, string>
  body_i18n?: Record<string, string>
  button_text_i18n?: Record<string, string>
  url?: string
  level?: string
}

/** How the server steers this client. */
export interface ClientConfig {
  features?: Partial<ClientFeatures> | null
  update?: UpdateInfo | null
  bundle?: object | null
  notice?: Notice | null
  ttl_seconds?: number
}

export interface ClientFeatures {
  play_vs_engine: boolean
  chessdb: boolean
  ota: boolean
}

/** The optional update that the user last declined. */
export interface DismissedUpdate {
  build: number
  at: number
}

/** A configuration from an earlier run still switches features, but never offers or forces an update. */
export function effectiveClientConfig(
  cached: ClientConfig | null,
  fresh: ClientConfig | null,
): ClientConfig | null {
  if (fresh || !cached) return fresh
  const update: UpdateInfo | null = cached.update ? { ...cached.update, status: 'none' } : null
  return { ...cached, update, bundle: null }
}

export function resolveClientFeatures(config: ClientConfig | null): ClientFeatures {
  const { play_vs_engine, chessdb, ota } = config?.features ?? {}
  return {
    play_vs_engine: play_vs_engine !== false,
    chessdb: chessdb !== false,
    ota: ota !== false,
  }
}

export function isUpdateRequired(config: ClientConfig | null): boolean {
  return config?.update?.status === 'required'
}

export function shouldOfferOptionalUpdate(
  config: ClientConfig | null,
  dismissed: DismissedUpdate | null,
  now: number,
): boolean {
  const build = Number(config?.update?.latest_build)
  if (config?.update?.status !== 'optional' || !(build > 0)) return false
  return dismissed?.build !== build || now - dismissed.at >= DECLINED_UPDATE_MS
}

export function isClientConfigStale(fetchedAt: number, ttlSeconds: number, now: number): boolean {
  if (!(fetchedAt > 0)) return true
  const ttl = ttlSeconds > 0 ? ttlSeconds : DEFAULT_TTL_SECONDS
  return now - fetchedAt >= ttl * 1000
}

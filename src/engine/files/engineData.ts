/*
 * Loads the engine's weights, checks their size and checksum, and shares one result among the
 * callers on the page. The module keeps a single state, which decides whether a call starts a
 * download, joins the running one, or is answered at once. A copy that fails the check is removed
 * from the caches and fetched once more under a one-off address, and a good one then takes its
 * place. A first try that fails for another reason resets the state, so that a later call can
 * start afresh.
 */
import { crc32InTurns } from '@/core/crc32'
import { ENGINE_BASE_PATH } from '@/core/engineFolder'
import { errorMessage } from '@/core/errorMessage'
import { putIntoCaches, removeFromCaches } from './cacheStores'
import { EngineFileError, type ReportBytes, fetchWithProgress } from './fetchWithProgress'

export const ENGINE_DATA_EXPECTED = Object.freeze({ bytes: 4_304_304, crc32: 0xb5979d9b })

export type EngineData = Uint8Array<ArrayBuffer>
export type StatusListener = (status: string) => void

/** The data file is damaged. */
export class NnueIntegrityError extends EngineFileError {
  override name = 'NnueIntegrityError'

  override get errName(): string {
    return this.name
  }
}

type Loading =
  | { kind: 'none' }
  | { kind: 'running'; result: Promise<EngineData>; listeners: Set<StatusListener> }
  | { kind: 'done'; bytes: EngineData }
  /** Fetched twice and damaged both times: another try would only cost the user's traffic. */
  | { kind: 'damaged'; error: NnueIntegrityError }

let loading: Loading = { kind: 'none' }

export function engineDataUrl(): string {
  return `${window.location.origin}${ENGINE_BASE_PATH}/data/pikafish.data`
}

/**
 * The engine's checked weights, downloaded once a page for all callers. The bytes are kept for later
 * starts: hand on a copy, never the bytes themselves.
 */
export function loadNnue(onStatus: StatusListener = () => {}): Promise<EngineData> {
  if (loading.kind === 'damaged') return Promise.reject(loading.error)
  if (loading.kind === 'done') {
    const { bytes } = loading
    tell([onStatus], bytes.length, bytes.length)
    return Promise.resolve(bytes)
  }
  if (loading.kind === 'none') {
    const listeners = new Set<StatusListener>()
    // The download can't end or report before its first wait is over, so its final state isn't
    // overwritten by this one, and the caller's listener is in the set in time.
    loading = { kind: 'running', listeners, result: download(listeners) }
  }
  loading.listeners.add(onStatus)
  return loading.result
}

async function download(listeners: Set<StatusListener>): Promise<EngineData> {
  try {
    const bytes = await downloadVerified(engineDataUrl(), (received, total) =>
      tell(listeners, received, total),
    )
    // Set before the listeners hear of it, so one that calls loadNnue again gets the bytes at
    // once.
    loading = { kind: 'done', bytes }
    // Needed for a server that tells no length: this is then the only report.
    tell(listeners, bytes.length, bytes.length)
    return bytes
  } catch (error) {
    loading = error instanceof NnueIntegrityError ? { kind: 'damaged', error } : { kind: 'none' }
    throw error
  }
}

/**
 * Each listener is guarded by itself. An error let through would end the reading of the file and
 * pass for a failed download.
 */
function tell(listeners: Iterable<StatusListener>, received: number, total: number): void {
  for (const listener of listeners) {
    try {
      listener(`Downloading data... (${received}/${total})`)
    } catch (error) {
      console.error('A listener to the download of the engine data failed', error)
    }
  }
}

/** A damaged copy may come out of a cache, so the second try goes past all of them. */
async function downloadVerified(url: string, report: ReportBytes): Promise<EngineData> {
  try {
    return await verifyEngineData(await fetchWithProgress(url, report), url)
  } catch (error) {
    if (!(error instanceof NnueIntegrityError)) throw error
  }

  // The stores that held the damaged copy are remembered, so the good one goes back to just those.
  const stores = await removeFromCaches(url)
  const recoveryUrl = `${url}?nnue-recovery=${Date.now().toString(36)}`
  try {
    // Verified under the plain address, so an error names the file and not the one-off address.
    const bytes = await verifyEngineData(await fetchWithProgress(recoveryUrl, report, true), url)
    await putIntoCaches(stores, url, bytes)
    return bytes
  } catch (error) {
    const reason = errorMessage(error)
    throw new NnueIntegrityError(`NNUE recovery failed: ${reason}`, url, { cause: error })
  } finally {
    // A store may have kept the reply under the one-off address, where no later load would look
    // for it.
    await removeFromCaches(recoveryUrl)
  }
}

async function verifyEngineData(bytes: EngineData, url: string): Promise<EngineData> {
  const expected = ENGINE_DATA_EXPECTED
  // The length costs nothing to compare, so a cut-off file is refused without working through its
  // checksum.
  if (bytes.length !== expected.bytes) {
    const sizes = `expected ${expected.bytes}, received ${bytes.length}`
    throw new NnueIntegrityError(`NNUE size mismatch: ${sizes}`, url)
  }
  if ((await crc32InTurns(bytes)) !== expected.crc32)
    throw new NnueIntegrityError('NNUE checksum mismatch', url)
  return bytes
}

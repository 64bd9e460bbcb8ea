/*
 * Implements the platform for an ordinary browser page. What a browser can do is handed to its own
 * APIs and to sibling modules; what takes a shell is answered with null, false, a rejection or a
 * call that does nothing.
 */
import { BUILD_ID, BUNDLE_SEQ, WEB_APP_INFO } from '../buildInfo'
import { sendRequest } from '../httpRequest'
import type { PlatformAdapter, RecognitionReply } from './adapter'
import { downloadBlob } from './downloadBlob'
import { resolveAssetUrl } from './localSkinUrls'
import { createWorkerUpdater } from './workerUpdater'

const API_BASE = '/api'
const RECOGNITION_TIMEOUT_MS = 60_000
/**
 * The check lets the module load where there is no window, too.
 */
const APP_ORIGIN = typeof window === 'undefined' ? '' : window.location.origin

const ignore = () => {}
/**
 * Resolves to a function, so a subscriber can unsubscribe here as it would from a real source.
 */
const unsubscribeNothing = async () => ignore

export const webPlatform: PlatformAdapter = {
  PLATFORM_NAME: 'web',
  IS_NATIVE: false,
  APP_ORIGIN,
  API_BASE,
  PUBLIC_ORIGIN: APP_ORIGIN,
  httpTransport: null,
  resolveAssetUrl,
  getAppInfo: async () => WEB_APP_INFO,
  signalAppReady: async () => {},
  openExternal: async (url) => {
    // With noopener the opened page can't reach this one through window.opener.
    window.open(url, '_blank', 'noopener')
  },
  otaUpdates: {
    current: async () => ({ seq: BUNDLE_SEQ, id: BUILD_ID, source: 'bundled' }),
    download: rejectOta,
    apply: rejectOta,
    notifyReady: async () => {},
    reset: async () => {},
    onUpdateFailed: unsubscribeNothing,
  },
  appInstaller: {
    isAvailable: () => false,
    download: rejectInstall,
    install: rejectInstall,
    cancel: async () => {},
    onProgress: unsubscribeNothing,
  },
  createUpdater: createWorkerUpdater,
  wasServedFromCache,
  nativeRecordFiles: null,
  downloadBlob,
  nativeFolderAccess: null,
  nativeFileAccess: null,
  loadOpeningBook: null,
  folderPickerCapability: { persistent: false, oneShot: canPickFolder() },
  onFileOpen: unsubscribeNothing,
  recognizeBoard,
  nativeAudio: null,
  readClipboardText,
}

async function rejectOta(): Promise<void> {
  throw new Error('OTA 在 web 上不可用')
}

async function rejectInstall(): Promise<never> {
  // The adapter promises a code on installer failures, so callers needn't depend on the wording.
  throw Object.assign(new Error('当前平台不支持应用内安装'), { code: 'unavailable' })
}

function wasServedFromCache(url: string): boolean | null {
  // Resource entries are named by absolute address, so a relative one is resolved first.
  const address = new URL(url, APP_ORIGIN || undefined).href
  // The last entry is the latest load; without one the answer is null.
  const entry = performance.getEntriesByName(address, 'resource').at(-1)
  if (!(entry instanceof PerformanceResourceTiming)) return null
  // A body that cost no transfer came from a cache: 0 bytes sent for 48,000 decoded give true,
  // while a revalidation that moved 300 gives false.
  return entry.transferSize === 0 && entry.decodedBodySize > 0
}

function canPickFolder(): boolean {
  // Runs while the module loads, so a missing HTMLInputElement must not throw.
  return typeof HTMLInputElement !== 'undefined' && 'webkitdirectory' in HTMLInputElement.prototype
}

function recognizeBoard(image: File): Promise<RecognitionReply> {
  const body = new FormData()
  body.append('image', image)
  return sendRequest({
    method: 'POST',
    url: `${API_BASE}/board_recognition`,
    body,
    timeoutMs: RECOGNITION_TIMEOUT_MS,
    anyStatus: true,
  })
}

async function readClipboardText(): Promise<string | null> {
  try {
    // Awaited inside the try, so a refused permission or a missing clipboard API ends as null,
    // just as an empty clipboard does.
    return (await navigator.clipboard.readText()) || null
  } catch (error) {
    console.warn('读取剪贴板文字失败', error)
    return null
  }
}

import type { OpeningBookStore } from './openingBook'

/** What the installed application says about itself; a shell may leave fields empty. */
export interface AppInfo {
  platform: string
  version: string
  build: number | string
  channel: string
  contract: number | string
  installer: string | null
  os: string
  model: string
}

export interface BundleVersion {
  seq: number
  id: string
  source: string
}

export type Unsubscribe = () => void

/** Replaces the running web bundle of a shell. */
export interface OtaUpdates {
  current(): Promise<BundleVersion>
  download(bundle: unknown): Promise<void>
  apply(bundle: unknown): Promise<void>
  notifyReady(): Promise<void>
  reset(): Promise<void>
  onUpdateFailed(listener: (failure: { seq?: number; id?: string }) => void): Promise<Unsubscribe>
}

/** An installation package, and what it must turn out to be. */
export interface PackageRequest {
  url: string
  sha256: string | null
  size: number
  /** The address is a page on which the user starts the download. */
  page?: boolean
}

/** Downloads and installs a new version of the shell itself. Failures carry a `code`. */
export interface AppInstaller {
  isAvailable(): boolean
  download(request: PackageRequest): Promise<{ path?: string }>
  install(file: { path: string }): Promise<void>
  cancel(): Promise<void>
  /** In bytes; `total` is 0 while it is unknown. */
  onProgress(
    listener: (progress: { received: number; total: number }) => void,
  ): Promise<Unsubscribe>
  isMetered?(): Promise<boolean>
  getCapabilities?(): Promise<{ pageDownload?: boolean }>
}

/** Brings a newly installed version of the application's own files into force. */
export interface FileUpdater {
  /** With `reload` the new version takes over now and the page reloads; else it does at the next start. */
  applyUpdate(reload: boolean): void
}

/** One directory of JSON files that the device-local records live in. */
export interface NativeRecordFiles {
  /** The parsed value; a false value when the file is missing. */
  read(name: string): Promise<unknown>
  write(name: string, value: unknown): Promise<void>
  /** A cheaper write for files that can be rebuilt. */
  overwrite?(name: string, value: unknown): Promise<void>
  remove(name: string): Promise<void>
  list(): Promise<string[]>
}

export interface NativeFolderEntry {
  name: string
  path: string
  directory: boolean
  modified: number
  size: number
}

/** A folder of the device that the user opened for good. */
export interface FolderRoot {
  id: string
  name: string
  /** false while the device lacks it. */
  available?: boolean
}

/** Folders that the user once opened and that can be opened again. Writing over a changed file fails. */
export interface NativeFolderAccess {
  roots(): Promise<{ items: FolderRoot[] }>
  pick(): Promise<{ id: string; name: string; cancelled?: boolean }>
  forget(folder: { root: string }): Promise<void>
  list(folder: { root: string; path: string }): Promise<{ items: NativeFolderEntry[] }>
  read(file: { root: string; path: string }): Promise<{ bytes: Uint8Array; revision: string }>
  write(file: {
    root: string
    path: string
    parent: string
    bytes: Uint8Array
    revision: string
  }): Promise<{ revision: string }>
}

/** Files that another application handed over with the right to write them back. */
export interface NativeFileAccess {
  read(file: { path: string }): Promise<{ bytes: Uint8Array; revision: string }>
  write(file: { path: string; bytes: Uint8Array; revision: string }): Promise<{ revision: string }>
}

/** One file that the system hands to the application, or the reason why it can't. */
export interface FileOpenMessage {
  file?: File
  /** The bytes in base64, when there is no `file`. */
  data?: string
  name?: string
  /** Further images of the same hand-over that were left out. */
  dropped?: number
  error?: string
}

export interface NativeAudio {
  load(name: string, file: ArrayBuffer): Promise<boolean>
  play(name: string, volume: number): Promise<boolean>
}

export interface RecognitionReply {
  status: number
  /** `code` 200 means that a board was found; undefined when the reply couldn't be read. */
  data?: {
    code: number
    msg?: string
    message?: string
    data?: { fen: string; high_confidence: boolean; perspective: string } | null
  }
}

/**
 * Everything in which a browser and the native shells differ. A shell brings its own implementation; where a
 * member answers null, false or a rejection, the application hides the feature. What concerns the engine stands
 * in the engine's folder.
 */
export interface PlatformAdapter {
  PLATFORM_NAME: string
  IS_NATIVE: boolean
  /** Origin of the application's pages, for share links. */
  APP_ORIGIN: string
  API_BASE: string
  /** Origin used in links given to others. */
  PUBLIC_ORIGIN: string
  /** Carries plain requests where the page's own fetch can't; null where it can. */
  httpTransport: typeof fetch | null
  /** Address that the board may load for a picture of a skin; null while the skin isn't prepared. */
  resolveAssetUrl(url: string): string | null
  getAppInfo(): Promise<AppInfo>
  signalAppReady(): Promise<void>
  /** Opens an address outside the application. */
  openExternal(url: string): Promise<void>
  otaUpdates: OtaUpdates
  appInstaller: AppInstaller
  createUpdater(options: { onNeedRefresh: () => void }): FileUpdater
  /** null when the page can't tell. */
  wasServedFromCache(url: string): boolean | null
  nativeRecordFiles: NativeRecordFiles | null
  downloadBlob(data: Blob, fileName: string): void
  nativeFolderAccess: NativeFolderAccess | null
  nativeFileAccess: NativeFileAccess | null
  /** The shell's opening books. */
  loadOpeningBook: (() => Promise<OpeningBookStore>) | null
  folderPickerCapability: { persistent: boolean; oneShot: boolean }
  /** Calls the handler for every file that the system hands to the application. */
  onFileOpen(handler: (message: FileOpenMessage) => void): Promise<Unsubscribe>
  recognizeBoard(image: File): Promise<RecognitionReply>
  nativeAudio: NativeAudio | null
  /** The first text on the clipboard that isn't empty. */
  readClipboardText(): Promise<string | null>
}

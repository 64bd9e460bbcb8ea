import fs, {
  type BigIntStats,
  type Mode,
  type OpenMode,
  type PathLike,
  constants,
  copyFileSync,
  fstatSync,
  mkdirSync,
  readdirSync,
  statSync,
} from 'node:fs'
import { type FileHandle, open } from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { join } from 'node:path'

const { O_WRONLY, O_RDWR } = constants

/** What systems write at once or not at all. */
const PAGE = 4096

/** By their places in a file: pages as the disk has them, while what was written over them waits in memory. */
type KeptPages = Map<number, Buffer>

/**
 * Remembers what this process wrote to files and no disk has yet, so that a folder can be had as it would
 * be after a power cut at this moment. What writes without saying where in the file isn't seen.
 */
export class UnflushedWrites {
  private readonly files = new Map<string, KeptPages>()
  private readonly writeSync = fs.writeSync
  private readonly restore: () => void

  private constructor(handles: FileHandle, beforeWrite: () => void) {
    const { openSync, writeSync, fsyncSync } = fs
    const { sync } = handles
    const forget = (stats: BigIntStats) => this.files.delete(keyOf(stats))
    // What is written over has to be read before.
    const openReadable = (path: PathLike, flags: OpenMode = 'r', mode?: Mode) =>
      openSync(path, isWriteOnly(flags) ? Number(flags) ^ O_WRONLY ^ O_RDWR : flags, mode)
    const write = (file: number, bytes: Uint8Array, from: number, length: number, at?: number) => {
      if (at !== undefined) {
        beforeWrite()
        this.keepPages(file, at, length)
      }
      return writeSync(file, bytes, from, length, at)
    }
    const flushSync = (file: number) => {
      fsyncSync(file)
      forget(fstatSync(file, { bigint: true }))
    }
    const flush = async function (this: FileHandle) {
      await sync.call(this)
      forget(await this.stat({ bigint: true }))
    }
    Object.assign(fs, { openSync: openReadable, writeSync: write, fsyncSync: flushSync })
    Object.assign(handles, { sync: flush })
    syncBuiltinESMExports()
    this.restore = () => {
      Object.assign(fs, { openSync, writeSync, fsyncSync })
      Object.assign(handles, { sync })
      syncBuiltinESMExports()
    }
  }

  /** Calls `beforeWrite` in the middle of changes, where power cuts hurt. */
  static async watch(beforeWrite: () => void = () => {}): Promise<UnflushedWrites> {
    const file = await open(process.execPath)
    await file.close()
    return new UnflushedWrites(Object.getPrototypeOf(file), beforeWrite)
  }

  end() {
    this.restore()
  }

  /** Copies a folder as a power cut would leave it. The system may have written any page already. */
  copyAfterCut(folder: string, copy: string, isWritten: () => boolean) {
    mkdirSync(copy)
    for (const entry of readdirSync(folder, { withFileTypes: true })) {
      const [from, to] = [join(folder, entry.name), join(copy, entry.name)]
      if (entry.isDirectory()) this.copyAfterCut(from, to, isWritten)
      else if (entry.isFile()) this.copyFile(from, to, isWritten)
    }
  }

  private copyFile(from: string, to: string, isWritten: () => boolean) {
    copyFileSync(from, to)
    const stats = statSync(from, { bigint: true })
    const size = Number(stats.size)
    const file = fs.openSync(to, 'r+')
    for (const [place, bytes] of this.files.get(keyOf(stats)) ?? []) {
      const length = Math.min(bytes.length, size - place)
      if (length > 0 && !isWritten()) this.writeSync(file, bytes, 0, length, place)
    }
    fs.closeSync(file)
  }

  private keepPages(file: number, at: number, length: number) {
    const key = keyOf(fstatSync(file, { bigint: true }))
    const pages: KeptPages = this.files.get(key) ?? new Map()
    this.files.set(key, pages)
    for (let place = at - (at % PAGE); place < at + length; place += PAGE) {
      if (pages.has(place)) continue
      const bytes = Buffer.alloc(PAGE)
      fs.readSync(file, bytes, 0, PAGE, place)
      pages.set(place, bytes)
    }
  }
}

function isWriteOnly(flags: OpenMode): boolean {
  return typeof flags === 'number' && (flags & O_WRONLY) !== 0
}

/** Whatever its name is. The number alone goes to another file once this one is deleted. */
function keyOf({ ino, birthtimeNs }: BigIntStats): string {
  return `${ino} ${birthtimeNs}`
}

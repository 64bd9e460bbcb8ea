import { fsyncSync } from 'node:fs'
import { open, readdir, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { NodeFS } from '@electric-sql/pglite/nodefs'

/** No folder can be flushed there, nor needs to be. */
const isWindows = process.platform === 'win32'

interface OpenFile {
  nfd: number
  node: { mode: number }
}

/** What the library's own files are made of. */
interface FileModule {
  FS: { isDir(mode: number): boolean }
  NODEFS: {
    tryFSOperation(work: () => void): void
    stream_ops: { fsync?: (file: OpenFile) => number }
  }
}

/**
 * Files that are on the disk once the database believes it. The library leaves that to the system, which
 * may take half a minute: a power cut would take confirmed changes along, or the whole database.
 */
export class FlushedFiles extends NodeFS {
  override async init(...given: Parameters<NodeFS['init']>) {
    const made = await super.init(...given)
    made.emscriptenOpts.preRun?.push(({ FS, NODEFS }: FileModule) => {
      NODEFS.stream_ops.fsync = ({ nfd, node }) => {
        if (!isWindows || !FS.isDir(node.mode)) NODEFS.tryFSOperation(() => fsyncSync(nfd))
        return 0
      }
    })
    return made
  }
}

/** Brings a folder with all that is in it onto the disk. */
export async function flushTree(folder: string) {
  const paths = await readdir(folder, { recursive: true })
  await Promise.all(paths.map((path) => flush(join(folder, path))))
  await flush(folder)
}

/** For a folder, only its list of names is written. */
export async function flush(path: string) {
  const isFolder = (await stat(path)).isDirectory()
  if (isWindows && isFolder) return
  const file = await open(path, isFolder ? 'r' : 'r+')
  try {
    await file.sync()
  } finally {
    await file.close()
  }
}

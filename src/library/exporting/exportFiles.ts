/*
 * Plans the files of an export, writes them, and arranges them for the zip writer. The plan fixes
 * every path before any game is loaded, so names don't depend on which games arrive. Writing goes
 * through the plan in order and hands the bytes to the caller, who passes them with the plan's
 * folders to buildZipTree.
 */
import type { Zippable } from 'fflate'
import { baseName, dirName } from '@/core/archive/paths'
import { exportRecordBytes } from '@/core/formats/recordExport'
import { createBreather } from '@/core/longWork'
import type { GameRecord } from '@/core/records/gameRecord'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import type { ExportLoader } from './exportLoader'
import {
  exportTitle,
  numberedFileName,
  sanitizeFileName,
  type TitleTexts,
  uniqueFileName,
} from './exportNames'
import type { ExportTree } from './exportTree'
import { readGame } from './readGame'

/** Which files an export writes. Paths begin in the root folder. */
export interface ExportPlan {
  /** Name of the root folder. */
  root: string
  files: { path: string; record: GameRecord }[]
  dirs: string[]
}

interface PlanOptions extends TitleTexts {
  ext: string
  untitledCollection: string
}

/** One file for each game, in folders like the collections. */
export function planExportFiles(tree: ExportTree, options: PlanOptions): ExportPlan {
  const folderName = ({ title }: ExportTree) =>
    sanitizeFileName(title) || sanitizeFileName(options.untitledCollection) || 'collection'
  const plan: ExportPlan = { root: folderName(tree), files: [], dirs: [] }

  function addFolder({ records, children }: ExportTree, prefix: string): void {
    // Files and folders inside one folder share this set, so neither can take the other's name.
    // Each folder has its own, so the same name may appear in two folders.
    const used = new Set<string>()
    for (const [index, record] of records.entries()) {
      const title = exportTitle(record, options)
      // The number comes from the place in the list. A game that later can't be loaded leaves a
      // gap, and the others keep their numbers.
      const name = numberedFileName(index, records.length, title, options.ext)
      plan.files.push({ path: prefix + uniqueFileName(name, used), record })
    }
    for (const child of children) {
      const path = prefix + uniqueFileName(folderName(child), used)
      // A folder is listed before those inside it. buildZipTree relies on this order to find each
      // parent.
      plan.dirs.push(path)
      addFolder(child, `${path}/`)
    }
  }

  // The empty prefix leaves the root's name out of the paths. It is added only when the zip tree
  // is built.
  addFolder(tree, '')
  return plan
}

interface WriteOptions {
  loader: ExportLoader
  write: (path: string, bytes: Uint8Array) => void
  /** Comes with each game that is written, once. */
  onGame?: (root: MoveTreeNode) => void
  onProgress?: (done: number, total: number, written: number) => void
}

/** Answers how many files were written. */
export async function writeExportFiles(
  { files }: ExportPlan,
  format: string,
  { loader, write, onGame, onProgress }: WriteOptions,
): Promise<number> {
  /** How many files hold each game. */
  const copies = new Map<string, number>()
  // A game that lies in two collections counts 2 here, but its id is planned for loading once.
  for (const { record } of files) copies.set(record.id, (copies.get(record.id) ?? 0) + 1)
  loader.plan([...copies.keys()])

  const kept = new Map<string, Uint8Array | null>()
  async function bytesOf(id: string): Promise<Uint8Array | null> {
    const known = kept.get(id)
    // Null is a known result, a game that couldn't be loaded, and isn't tried again. Only
    // undefined means that the game hasn't been kept.
    if (known !== undefined) return known
    const found = await loader.load(id)
    const game = found && readGame(found.record)
    if (game) onGame?.(game.root)
    const bytes = game && exportRecordBytes(format, game.root, game.info)
    // Bytes are kept only for games with several copies. The rest can be freed once the caller is
    // done with them, which matters in a large collection.
    if (copies.get(id) !== 1) kept.set(id, bytes)
    return bytes
  }

  const breathe = createBreather()
  let written = 0
  for (const [index, { path, record }] of files.entries()) {
    const bytes = await bytesOf(record.id)
    if (bytes) {
      write(path, bytes)
      written += 1
    }
    // Skipped files count as done but not as written: 3 files with one missing end at 3 of 3, with
    // 2 written.
    onProgress?.(index + 1, files.length, written)
    await breathe()
  }
  return written
}

type ZipFolder = Record<string, Zippable | Uint8Array>

/** The folders and files as the zip writer takes them. Empty folders stay. */
export function buildZipTree(
  root: string,
  dirs: readonly string[],
  files: readonly { path: string; bytes: Uint8Array }[],
): Zippable {
  const folders = new Map([['', emptyFolder()]])
  // For a path that isn't in the map this is a loose folder, and what is put in it never reaches
  // the archive. Each parent must therefore be in dirs, before its children.
  const folderAt = (path: string) => folders.get(path) ?? emptyFolder()
  for (const path of dirs) {
    const folder = emptyFolder()
    folders.set(path, folder)
    // The same object is in the map and in its parent, so files added to it below show up in the
    // tree.
    folderAt(dirName(path))[baseName(path)] = folder
  }
  for (const { path, bytes } of files) folderAt(dirName(path))[baseName(path)] = bytes
  return Object.assign(emptyFolder(), { [root]: folderAt('') })
}

/** Without inherited keys: "constructor" is a name like any other. */
const emptyFolder = (): ZipFolder => Object.create(null)

import { readdirSync } from 'node:fs'
import { readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, gzip } from 'node:zlib'

const FORMS = [
  { ending: '.br', shrink: promisify(brotliCompress) },
  { ending: '.gz', shrink: promisify(gzip) },
]

/** Pictures and fonts are packed already; a form that saves less than this isn't worth its place. */
const SMALLEST_GAIN = 0.1

/**
 * Puts the packed forms of every file in the folder beside it, so that the server need not pack the
 * same file again for each visitor and can tell its length.
 * @param {string} folder
 */
export async function packFiles(folder) {
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
  await Promise.all(files.map(packFile))
}

/** @param {string} file */
async function packFile(file) {
  const content = await readFile(file)
  for (const { ending, shrink } of FORMS) {
    const packed = await shrink(content)
    if (packed.length > content.length * (1 - SMALLEST_GAIN)) return
    await writeFile(file + ending, packed)
  }
}

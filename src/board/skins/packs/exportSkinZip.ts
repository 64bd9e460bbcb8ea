/*
 * Packs a skin into a zip with its pictures and a skin.json, and derives a file name for it. The
 * caller gets a blob and a string; nothing is stored here.
 */
import type { LocalSkinMeta, SkinFiles } from '../localSkin'

const MAX_NAME_LENGTH = 60

/** The application's own pack: the pictures as they are, and a description beside them. */
export async function exportSkinZip(meta: LocalSkinMeta, files: SkinFiles): Promise<Blob> {
  const { strToU8, zipSync } = await import('fflate')
  const { type, title, author, ext, params } = meta
  // The asset list comes from the files passed in, not from meta.assets, so it names just the
  // pictures in the zip.
  const description = {
    format: 'qivora-skin',
    version: 1,
    type,
    title,
    author,
    ext,
    assets: [...files.keys()],
    params,
    ...(type === 'board' ? { toSpin: Boolean(meta.toSpin) } : {}),
  }
  const text = strToU8(JSON.stringify(description, null, 2))
  const pictures = await Promise.all(
    Array.from(
      files,
      async ([asset, blob]) =>
        [`${asset}.${ext}`, new Uint8Array(await blob.arrayBuffer())] as const,
    ),
  )
  const zip = zipSync(
    { ...Object.fromEntries(pictures), 'skin.json': [text, { level: 6 }] },
    // Pictures are packed already.
    { level: 0 },
  )
  return new Blob([zip], { type: 'application/zip' })
}

export function exportFileName({ title, id, type }: LocalSkinMeta): string {
  const name = (title || id).replace(/[\\/:*?"<>|\s]+/g, '_')
  // Cut by code points, so no surrogate pair is split. A board titled "My skin: 2" becomes
  // "My_skin_2.board.zip".
  return `${Array.from(name).slice(0, MAX_NAME_LENGTH).join('') || 'skin'}.${type}.zip`
}

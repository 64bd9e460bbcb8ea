/*
 * Takes in a pack that carries its own skin.json, which supplies type, author, ext and params for
 * the new skin. Its pictures are read, hashed together with the description and looked up in the
 * hash index. A match ends the import with the known skin; otherwise one record is made and its
 * hash entered in the same index.
 */
import type { SkinFiles } from '../localSkin'
import { hashSkinSources } from './hashSkinSources'
import { newSkinMeta } from './newSkinMeta'
import { findOwnPicture, type OwnPack } from './skinCandidate'
import { rememberSources, type SkinHashIndex, type SkinImport } from './skinImport'

/** The pictures of the application's own pack are taken as they are. */
export async function importOwnSkinPack(
  pack: OwnPack,
  hashIndex: SkinHashIndex,
): Promise<SkinImport> {
  const { type, author, ext, params, toSpin } = pack.skinJson
  const files = await readPictures(pack)
  const bytes = await Promise.all(Array.from(files.values(), (file) => file.arrayBuffer()))
  // The description is hashed too, so the same pictures with another title or other params make
  // another skin.
  const sourceHash = await hashSkinSources([
    new TextEncoder().encode(JSON.stringify(pack.skinJson)),
    ...bytes.map((buffer) => new Uint8Array(buffer)),
  ])
  const known = hashIndex.get(sourceHash)
  if (known) return { created: [], reused: [known], lowConfidence: false }

  const meta = newSkinMeta(type, pack.title, 'custom', ext, {
    author,
    params,
    assets: [...files.keys()],
    sourceHash,
    ...(type === 'board' ? { toSpin } : {}),
  })
  const created = [{ meta, files }]
  rememberSources(created, hashIndex)
  return { created, reused: [], lowConfidence: false }
}

async function readPictures(pack: OwnPack): Promise<SkinFiles> {
  const { assets, ext } = pack.skinJson
  const files: SkinFiles = new Map()
  for (const asset of assets) {
    // An asset without a picture is left out, so the new skin lists just the assets found.
    const picture = await findOwnPicture(pack, asset)?.read()
    if (picture) files.set(asset, new Blob([picture], { type: `image/${ext}` }))
  }
  return files
}

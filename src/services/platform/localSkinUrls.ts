/** Answers the object address of a file of a prepared skin. */
export type LocalSkinUrlOf = (id: string, asset: string, ext: string) => string | null

const LOCAL_SKIN_URL = /^\/skins-local\/(local-[a-z0-9-]{6,64})\/([A-Za-z_]+)\.([a-z0-9]+)$/

let urlOf: LocalSkinUrlOf = () => null

/** The skin database hands itself in when it starts; until then no skin of this device is prepared. */
export function provideLocalSkinUrls(lookup: LocalSkinUrlOf): void {
  urlOf = lookup
}

/** Skins of this device have no address on the server: theirs stand for files in the skin database. */
export function resolveAssetUrl(url: string): string | null {
  const [, id, asset, ext] = LOCAL_SKIN_URL.exec(url) ?? []
  return id && asset && ext ? urlOf(id, asset, ext) : url
}

import { LOCAL_SKIN_BASE, type SkinRecord } from '@/services/skinRecord'
import type { LocalSkinMeta } from './localSkin'

type RandomSource = Pick<Crypto, 'getRandomValues'> & Partial<Pick<Crypto, 'randomUUID'>>

const RANDOM_LENGTH = 24

export function newLocalSkinId(random: RandomSource = crypto): string {
  return `local-${random.randomUUID?.().toLowerCase() ?? randomCharacters(random)}`
}

/** Pages that didn't come over a safe connection have no UUIDs. */
function randomCharacters(random: RandomSource): string {
  const bytes = random.getRandomValues(new Uint8Array(RANDOM_LENGTH))
  return Array.from(bytes, (byte) => (byte % 36).toString(36)).join('')
}

/** A skin of this device as everything that draws skins reads them. */
export function localSkinDescriptor(meta: LocalSkinMeta) {
  return {
    name: meta.id,
    text: meta.title,
    title: meta.title,
    description: '',
    author: meta.author || '',
    ext: meta.ext,
    params: meta.params ?? null,
    base: `${LOCAL_SKIN_BASE}${meta.id}/`,
    assets: Array.isArray(meta.assets) ? [...meta.assets] : null,
    ...(meta.type === 'board' ? { toSpin: Boolean(meta.toSpin) } : {}),
    local: true,
  } satisfies SkinRecord
}

import { type DBSchema, type IDBPDatabase, type IDBPObjectStore, openDB } from 'idb'
import { cloneJson } from '@/core/records/jsonValue'
import type { LocalSkinMeta, SkinFiles } from './localSkin'

const DATABASE = 'qivora-skins'
const STORE = 'skins'

interface StoredSkin {
  id: string
  meta?: LocalSkinMeta
  /** The pictures by their names with extension. */
  files: Record<string, Blob>
}

interface SkinSchema extends DBSchema {
  [STORE]: { key: string; value: StoredSkin }
}

type SkinDatabase = IDBPDatabase<SkinSchema>
type SkinStore<Mode extends IDBTransactionMode> = IDBPObjectStore<
  SkinSchema,
  [typeof STORE],
  typeof STORE,
  Mode
>

let opening: Promise<SkinDatabase> | null = null

/** Of each prepared skin: the object addresses of its pictures. */
const preparedSkins = new Map<string, Map<string, string>>()

/** One connection for all; after a failure the next call tries again. */
export function openSkinDb(): Promise<SkinDatabase> {
  opening ??= connect().catch((error: unknown) => {
    opening = null
    throw error
  })
  return opening
}

function connect(): Promise<SkinDatabase> {
  return new Promise((resolve, reject) => {
    if (!globalThis.indexedDB) {
      reject(new Error('当前浏览器不支持 IndexedDB'))
      return
    }
    const connecting = openDB<SkinSchema>(DATABASE, 1, {
      upgrade(database) {
        if (!database.objectStoreNames.contains(STORE)) {
          database.createObjectStore(STORE, { keyPath: 'id' })
        }
      },
      blocked() {
        connecting.then((database) => database.close(), reject)
        reject(new Error('本地皮肤库升级被其它页面挡住'))
      },
      blocking() {
        opening = null
        void connecting.then((database) => database.close())
      },
      terminated() {
        opening = null
      },
    })
    connecting.then(resolve, reject)
  })
}

/** What was written counts only once the whole transaction is through: storage may be refused at its end. */
async function inTransaction<Mode extends 'readonly' | 'readwrite', Result>(
  mode: Mode,
  work: (store: SkinStore<Mode>) => Promise<Result>,
): Promise<Result> {
  const transaction = (await openSkinDb()).transaction(STORE, mode)
  const done = transaction.done.catch(() => {
    throw transaction.error ?? new Error('IndexedDB 事务失败')
  })
  const [result] = await Promise.all([work(transaction.store), done])
  return result
}

const readSkin = (id: string) => inTransaction('readonly', (store) => store.get(id))

const fileName = (asset: string, ext: string) => `${asset}.${ext}`

function releaseUrls(id: string): void {
  for (const url of preparedSkins.get(id)?.values() ?? []) URL.revokeObjectURL(url)
  preparedSkins.delete(id)
}

function makeUrls({ id, files }: StoredSkin): void {
  releaseUrls(id)
  const urls = Object.entries(files).map(
    ([name, blob]) => [name, URL.createObjectURL(blob)] as const,
  )
  preparedSkins.set(id, new Map(urls))
}

/** The skins of this device with their pictures. A picture has an address only once its skin is prepared. */
export const localSkinDb = {
  async list(): Promise<LocalSkinMeta[]> {
    try {
      const skins = await inTransaction('readonly', (store) => store.getAll())
      return skins.flatMap(({ meta }) => meta ?? [])
    } catch (error) {
      console.warn('[skins] 读取本地皮肤失败', error)
      return []
    }
  },

  async get(id: string): Promise<LocalSkinMeta | null> {
    return (await readSkin(id))?.meta ?? null
  },

  async save(meta: LocalSkinMeta, files: SkinFiles): Promise<LocalSkinMeta> {
    const named = [...files].map(([asset, blob]) => [fileName(asset, meta.ext), blob] as const)
    const skin = { id: meta.id, meta: cloneJson(meta), files: Object.fromEntries(named) }
    await inTransaction('readwrite', (store) => store.put(skin))
    keepStorage()
    if (preparedSkins.has(skin.id)) makeUrls(skin)
    return skin.meta
  },

  async remove(id: string): Promise<void> {
    await inTransaction('readwrite', (store) => store.delete(id))
    releaseUrls(id)
  },

  urlOf: (id: string, asset: string, ext: string): string | null =>
    preparedSkins.get(id)?.get(fileName(asset, ext)) ?? null,

  isPrepared: (id: string): boolean => preparedSkins.has(id),

  /** Answers whether the pictures of the skin have addresses now. */
  async prepare(id: string): Promise<boolean> {
    if (preparedSkins.has(id)) return true
    const skin = await readSkin(id).catch(() => undefined)
    // Another call may have been faster.
    if (skin && !preparedSkins.has(id)) makeUrls(skin)
    return preparedSkins.has(id)
  },

  /** For a skin that another page has stored. */
  async renew(id: string): Promise<void> {
    const skin = await readSkin(id).catch(() => undefined)
    if (skin) makeUrls(skin)
  },

  async read(id: string, asset: string, ext: string): Promise<Blob | null> {
    return (await readSkin(id))?.files[fileName(asset, ext)] ?? null
  },
}

/** Browsers may otherwise clear the user's skins when space gets short. */
function keepStorage(): void {
  void navigator.storage?.persist?.().catch(() => {})
}

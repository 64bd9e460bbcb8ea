/** The stores in which the offline worker keeps files of the site. Failures count as an empty store. */

/** Deletes the address everywhere and answers the stores that held it. */
export async function removeFromCaches(url: string): Promise<Cache[]> {
  try {
    const stores = await Promise.all((await caches.keys()).map((name) => caches.open(name)))
    const held = await Promise.all(stores.map((store) => store.delete(url).catch(() => false)))
    return stores.filter((_, index) => held[index])
  } catch {
    return []
  }
}

export async function putIntoCaches(
  stores: Cache[],
  url: string,
  bytes: Uint8Array<ArrayBuffer>,
): Promise<void> {
  const headers = {
    'Content-Type': 'application/octet-stream',
    'Content-Length': String(bytes.length),
  }
  const writes = stores.map((store) => store.put(url, new Response(bytes, { headers })))
  await Promise.allSettled(writes)
}

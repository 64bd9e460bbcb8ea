/*
 * Keeps one object URL per blob rather than per name, so a file that stays in the map keeps its
 * address, and revokes each URL once its blob is gone or the scope ends.
 */
import { onScopeDispose, shallowRef, watch } from 'vue'

/** Addresses of files, for as long as they are among those that are given. */
export function useBlobUrls(files: () => ReadonlyMap<string, Blob>) {
  const urls = shallowRef<ReadonlyMap<Blob, string>>(new Map())

  watch(
    files,
    (current) => {
      const kept = urls.value
      const blobs = new Set(current.values())
      urls.value = new Map(
        Array.from(blobs, (blob) => [blob, kept.get(blob) ?? URL.createObjectURL(blob)]),
      )
      // Revoked only after the new map is in place, so `urls` never holds a dead address.
      for (const [blob, url] of kept) if (!blobs.has(blob)) URL.revokeObjectURL(url)
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    for (const url of urls.value.values()) URL.revokeObjectURL(url)
  })

  return (name: string): string | undefined => {
    const file = files().get(name)
    return file && urls.value.get(file)
  }
}

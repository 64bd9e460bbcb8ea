/*
 * Keeps the previews of the listed packs as object URLs in a reactive map. `draw` adds an entry as
 * soon as a pack is done, and `clear` has to be called when the list is given up, because an
 * object URL holds its picture in memory until it is revoked.
 */
import { shallowReactive } from 'vue'
import type { SkinImageRunner } from '../images/skinImageOperations'
import type { SkinCandidate } from './skinCandidate'
import { type SkinThumbnails, skinThumbnails } from './skinThumbnails'

export type ThumbnailUrls = Record<keyof SkinThumbnails, string | null>

/** Draws the packs in the list, one after the other. */
export function useThumbnailUrls() {
  /** By the keys of the packs; a pack without an entry is still waiting. */
  const urls = shallowReactive(new Map<string, ThumbnailUrls>())

  async function draw(
    candidates: readonly SkinCandidate[],
    runner: SkinImageRunner,
    isStopped: () => boolean,
  ) {
    for (const candidate of candidates) {
      // A pack whose previews fail still gets an entry, with three nulls, so it doesn't seem to be
      // waiting.
      const pictures = await skinThumbnails(candidate, runner).catch(() => null)
      // Checked before the URLs are made, so that none is added after `clear`.
      if (isStopped()) return
      urls.set(candidate.key, {
        board: toUrl(pictures?.board),
        red: toUrl(pictures?.red),
        black: toUrl(pictures?.black),
      })
    }
  }

  function clear(): void {
    for (const { board, red, black } of urls.values()) {
      for (const url of [board, red, black]) if (url) URL.revokeObjectURL(url)
    }
    urls.clear()
  }

  return { urls, draw, clear }
}

function toUrl(picture: Blob | null | undefined): string | null {
  return picture ? URL.createObjectURL(picture) : null
}

import type { SkinSort } from '@/services/skinsApi'

/** How the server's skins can be sorted. */
export const sortOptions = [
  { value: 'sort_order', labelKey: 'skinBrowser.sortDefault' },
  { value: 'title', labelKey: 'skinBrowser.sortTitle' },
  { value: 'author', labelKey: 'skinBrowser.sortAuthor' },
  { value: 'created_at', labelKey: 'skinBrowser.sortNewest' },
] as const satisfies { value: SkinSort; labelKey: string }[]

/*
 * Builds two skin requests, a page of the list and one skin by name, and hands back what apiClient
 * returns.
 */
import { apiClient } from './apiClient'
import type { SkinRecord, SkinType } from './skinRecord'

export type SkinSort = 'sort_order' | 'title' | 'author' | 'created_at'

/** The skins that the server offers. */
export const skinsApi = {
  list(params: {
    type: SkinType
    page: number
    page_size: number
    search?: string
    sort?: SkinSort
  }) {
    // An empty search text becomes undefined, which replaces the caller's value because it follows
    // the spread.
    const search = params.search || undefined
    return apiClient.get<{ total: number; items: SkinRecord[] }>('/skins/list', {
      params: { ...params, search },
    })
  },

  detail(params: { type: SkinType; name: string }) {
    return apiClient.get<SkinRecord>('/skins/detail', { params })
  },
}

// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { showToast } from 'vant'
import { expect, it, vi } from 'vitest'
import { nextTick } from 'vue'
import { useClientConfigStore } from '@/stores/clientConfig'
import { useSettingsStore } from '@/stores/settings'
import { useRemoteFeatures } from './useRemoteFeatures'

vi.mock('vant', { spy: true })

it('leaves functions that the server has switched off, and keeps them off', async () => {
  vi.mocked(showToast).mockReset()
  setActivePinia(createPinia())
  const clientConfig = useClientConfigStore()
  const { thinkingSettings, uiSettings } = useSettingsStore()
  uiSettings.displayMode = 'play'
  const { enableChessDbQuery } = useRemoteFeatures()
  expect([uiSettings.displayMode, thinkingSettings.chessdb.query]).toEqual(['play', true])

  clientConfig.fresh = { features: { play_vs_engine: false, chessdb: false } }
  // The watcher on the features runs in Vue's queue, not at the assignment.
  await nextTick()
  expect(uiSettings.displayMode).toBe('analyze')
  expect(thinkingSettings.chessdb).toMatchObject({ query: false, auto_move: false })
  enableChessDbQuery()
  expect(thinkingSettings.chessdb.query).toBe(false)
  // One toast tells of leaving play mode and one of the refused call; lookups are switched off
  // without any.
  expect(showToast).toHaveBeenCalledTimes(2)

  // The watcher only switches things off, so lookups need the call to come back. It reads the
  // features directly and needs no tick.
  clientConfig.fresh = null
  enableChessDbQuery()
  expect(thinkingSettings.chessdb.query).toBe(true)
})

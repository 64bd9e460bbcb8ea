// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, it, vi } from 'vitest'
import { translate } from '@/locales'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { sampleRecord } from '../../../tests/support/sampleRecord'
import { useShareSheet } from './useShareSheet'

it('copies no link to a game that is gone, though the list still knows one', async () => {
  setActivePinia(createPinia())
  // The server has no data for the game, while the record below still carries a token that would
  // be enough to build a link.
  const reply = { status: 200, data: { code: 1, msg: '', data: null } }
  vi.spyOn(gameRecordsApi, 'detail').mockResolvedValue(reply)
  const writeText = vi.fn(async () => {})
  vi.stubGlobal('navigator', { clipboard: { writeText } })
  vi.stubGlobal('ClipboardItem', undefined)
  const { shareRecord, onShareSheetSelect } = useShareSheet(translate)
  // Not awaited, so the target is chosen while the game is still loading, and copying has to wait
  // for that answer by itself.
  void shareRecord(sampleRecord({ id: 'game', visibility: 'link', share_token: 'token' }))
  await onShareSheetSelect('copyMoveListUrl')
  expect(writeText).not.toHaveBeenCalled()
})

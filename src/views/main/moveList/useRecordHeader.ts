import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import { trimText } from '@/core/records/jsonValue'
import { isLocalId } from '@/core/records/localId'
import type { AnalysisGame } from '../useAnalysisGame'
import type { RecordHeaderData } from './recordHeader'

/** Which game the moves belong to. While a list is read, the bar above the board says it. */
export function useRecordHeader({ record, reading }: AnalysisGame) {
  const { currentRecordId, currentRecordTitle, currentRecordMeta, readonlyRecord } = record
  const { t } = useI18n()

  const moveListHeader = computed((): RecordHeaderData | null => {
    const known = currentRecordMeta.value ?? readonlyRecord.value
    if (!known || reading.readingCtx.value) return null
    const { red_player: red, black_player: black, result, meta = {} } = known
    const isLocal = isLocalId(currentRecordId.value)
    const isOwn = currentRecordId.value !== null
    const versus = red && black ? t('gui.recordHeader.versus', { red, black }) : ''
    const title = known.title || versus || currentRecordTitle.value
    return {
      title,
      source: isLocal ? 'local' : 'cloud',
      info: {
        title,
        red,
        black,
        result,
        event: trimText(meta.event),
        date: trimText(meta.date),
        place: trimText(meta.place),
        location: isOwn ? t(isLocal ? 'library.local' : 'library.cloud') : '',
      },
      canRename: isOwn,
      onRename: () => record.openSaveDialog(),
    }
  })

  return { moveListHeader }
}

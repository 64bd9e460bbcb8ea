import { computed } from 'vue'
import { useI18n } from 'vue-i18n'
import { trimText } from '@/core/records/jsonValue'
import { isLocalId } from '@/core/records/localId'
import { recordTitle } from '@/services/records/recordTitle'
import type { RecordInfo } from '../record/recordInfo'
import type { AnalysisGame } from '../useAnalysisGame'
import type { RecordHeaderData } from './recordHeader'

/** Which game the moves belong to. While a list is read, the bar above the board says it. */
export function useRecordHeader({ record, reading }: AnalysisGame) {
  const { currentRecordId, currentRecordMeta, draftRecordMeta, readonlyRecord } = record
  const { t } = useI18n()

  const moveListHeader = computed((): RecordHeaderData | null => {
    // A new game has no name yet, one from a file has.
    const draft = draftRecordMeta.value?.title ? draftRecordMeta.value : null
    const known = currentRecordMeta.value ?? readonlyRecord.value ?? draft
    if (!known || reading.readingCtx.value) return null
    const { red_player: red = '', black_player: black = '', result = '', meta = {} } = known
    const isLocal = isLocalId(currentRecordId.value)
    const isOwn = currentRecordId.value !== null
    const versus = red && black ? t('gui.recordHeader.versus', { red, black }) : ''
    const title = recordTitle(known)
    // The bar above the board says what somebody else's game is called.
    const isNamedThere = known === readonlyRecord.value
    return {
      title: isNamedThere ? versus || t('gui.recordHeader.info') : title,
      source: known === draft ? draftSource(draft) : isLocal ? 'local' : 'cloud',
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

const draftSource = (draft: Partial<RecordInfo> | null) =>
  draft?.meta?.source_file ? 'external' : undefined

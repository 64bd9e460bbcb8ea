/*
 * Derives a banner from the record on the board and leads from there to the practice page of that
 * card. Banner and navigation read the same route query, so the return flag and the way actually
 * taken agree.
 */
import { computed } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { sideToMoveText } from '@/analysis/study/cardParts'
import { goBack } from '@/services/backNavigation'
import { shortId } from '@/stores/reading/shortId'
import type { RecordIdentity } from '../record/useRecordIdentity'
import { openedCardMeta } from './openedCard'

/** Says that the board shows a card, and leads to its practice. */
export function useCardBar(
  identity: Pick<RecordIdentity, 'currentRecordId' | 'currentRecordMeta'>,
) {
  const route = useRoute()
  const router = useRouter()

  const isFromPractice = () => route.query.back === 'study'

  const bannerCard = computed(() => {
    const card = openedCardMeta(identity)
    return (
      card && {
        sideText: sideToMoveText(card.side === 'b' ? 'b' : 'w'),
        returnToPractice: isFromPractice(),
      }
    )
  })

  function goPracticeFromCardBar(): void {
    const id = identity.currentRecordId.value
    if (!id) return
    const practice = { path: `/study/card/${shortId(id)}`, query: { back: 'board' } }
    // From practice, goBack gets the practice address as well; from elsewhere the page is pushed
    // with back=board.
    if (isFromPractice()) goBack(router, practice)
    else void router.push(practice)
  }

  return { bannerCard, goPracticeFromCardBar }
}

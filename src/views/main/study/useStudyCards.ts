import { showFailToast, showSuccessToast, showToast } from 'vant'
import { ref, shallowReactive } from 'vue'
import { useRouter } from 'vue-router'
import {
  type PositionCard,
  buildPositionCard,
  type CardOrigin,
} from '@/analysis/study/positionCard'
import { fenPositionKey } from '@/core/board/position'
import type { GameRecord } from '@/core/records/gameRecord'
import { isLocalId } from '@/core/records/localId'
import type { MoveTreeNode } from '@/core/tree/moveTreeNode'
import { translate } from '@/locales'
import { apiData } from '@/services/records/apiData'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { useAuthStore } from '@/stores/auth'
import { useLibraryStore } from '@/stores/library'
import { shortId } from '@/stores/reading/shortId'
import { requireLogin } from '@/stores/requireLogin'
import type { GameState } from '../game/useGameState'
import type { RecordIdentity } from '../record/useRecordIdentity'
import { type PendingCard, keepPendingCards, takePendingCards } from './pendingCards'
import { useNotebookChoice } from './useNotebookChoice'

/** So many positions are looked up in one request. */
const LOOKUP_SIZE = 50

export type StudyCards = ReturnType<typeof useStudyCards>

export interface SavedCard {
  owner: string
  collectionId: string
  recordId: string
}

export interface StudyCardsOptions {
  game: GameState['game']
  identity: Pick<
    RecordIdentity,
    'currentRecordId' | 'currentRecordTitle' | 'currentRecordMeta' | 'readonlyRecord'
  >
  /** The game comes back after the login only when the device has it. */
  flushLocalSave: () => void
}

/** Keeps positions of the game on the board as cards in a mistake book. */
export function useStudyCards({ game, identity, flushLocalSave }: StudyCardsOptions) {
  const auth = useAuthStore()
  const library = useLibraryStore()
  const router = useRouter()
  const notebook = useNotebookChoice()
  const studyBusy = ref(false)
  /** What this page knows of, by position. */
  const known = shallowReactive(new Map<string, SavedCard>())

  function buildStudyCtx(position: MoveTreeNode): CardOrigin {
    const { currentRecordId, currentRecordTitle, currentRecordMeta, readonlyRecord } = identity
    const id = currentRecordId.value
    const info = currentRecordMeta.value ?? readonlyRecord.value
    const recordTitle = info ? currentRecordTitle.value : translate('saveGame.untitled')
    return {
      recordId: id && !isLocalId(id) ? id : null,
      recordTitle,
      redPlayer: info?.red_player ?? '',
      blackPlayer: info?.black_player ?? '',
      path: pathTo(position),
      titleOf: (side, round) =>
        translate(`recordsUi.cardTitle.${side === 'b' ? 'black' : 'red'}`, {
          record: recordTitle,
          round,
        }),
    }
  }

  function studyItemOf(position: MoveTreeNode, played: MoveTreeNode | null): PendingCard {
    return { path: pathTo(position), played: played?.move ?? null }
  }

  async function saveStudyCards(
    cards: readonly PositionCard[],
    isBatch: boolean,
    items: readonly PendingCard[],
  ): Promise<void> {
    if (studyBusy.value || cards.length === 0) return
    const wayThroughLogin = {
      redirect: router.currentRoute.value.fullPath,
      pendingAction: 'addToStudy',
      async beforeNavigate() {
        flushLocalSave()
        keepPendingCards(items)
      },
    }
    if (!requireLogin(wayThroughLogin)) return
    studyBusy.value = true
    try {
      const chosen = await notebook.chooseNotebook()
      if (chosen) report(await saveInto(chosen.id, cards), isBatch)
    } catch (error) {
      console.warn('[study] No card was saved', error)
      showFailToast({ message: translate('gui.study.failed'), position: 'top' })
    } finally {
      studyBusy.value = false
    }
  }

  async function saveInto(collectionId: string, cards: readonly PositionCard[]) {
    const outcome = { added: 0, duplicates: 0, failed: 0 }
    const owner = auth.user?.id ?? ''
    const note = (fen: string, recordId: string) =>
      known.set(keyOf(fen), { owner, collectionId, recordId })
    const existing = await findExisting(collectionId, cards)
    for (const card of cards) {
      const same = existing.get(keyOf(card.fen))
      if (same) {
        note(card.fen, same.id)
        outcome.duplicates += 1
        continue
      }
      try {
        const fields = { ...card, collection_id: collectionId, client_id: crypto.randomUUID() }
        const created = await library.createRecord(fields, 'cloud')
        note(card.fen, created.id)
        existing.set(keyOf(card.fen), created)
        outcome.added += 1
      } catch (error) {
        console.warn('[study] A card could not be saved', error)
        outcome.failed += 1
      }
    }
    return outcome
  }

  async function findExisting(
    collection_id: string,
    cards: readonly PositionCard[],
  ): Promise<Map<string, GameRecord>> {
    const found = new Map<string, GameRecord>()
    for (let start = 0; start < cards.length; start += LOOKUP_SIZE) {
      const fen = cards.slice(start, start + LOOKUP_SIZE).map((card) => card.fen)
      const query = { kind: 'position', collection_id, fen, page_size: LOOKUP_SIZE } as const
      const { items } = await apiData(gameRecordsApi.list(query))
      for (const record of items) found.set(keyOf(record.fen || record.cover_fen), record)
    }
    return found
  }

  /** The card of this position, as far as this page has seen it saved. */
  function savedCardFor(position: MoveTreeNode | null): SavedCard | null {
    const saved = known.get(keyOf(position?.getFen()))
    return saved && saved.owner === auth.user?.id ? saved : null
  }

  function openSaved({ collectionId, recordId }: SavedCard): void {
    const query = { focus: shortId(recordId) }
    void router.push({ path: `/records/collection/${collectionId}`, query })
  }

  /** Saves what waited for the login, when the game still has those positions. */
  async function resumePendingStudy(): Promise<void> {
    const items = takePendingCards()
    const positions = items.flatMap((item) => findPosition(game.moveTree.getRoot(), item) ?? [])
    const cards = positions.flatMap(
      ({ position, played }) => buildPositionCard(position, played, buildStudyCtx(position)) ?? [],
    )
    if (cards.length > 0) await saveStudyCards(cards, cards.length > 1, items)
    else if (items.length > 0) {
      const reason = positions.length > 0 ? 'needAnalysis' : 'pathNotFound'
      showToast({ message: translate(`gui.study.${reason}`), position: 'top' })
    }
  }

  return {
    ...notebook,
    studyBusy,
    buildStudyCtx,
    studyItemOf,
    saveStudyCards,
    savedCardFor,
    openSaved,
    resumePendingStudy,
  }
}

function report(
  { added, duplicates, failed }: { added: number; duplicates: number; failed: number },
  isBatch: boolean,
): void {
  const tell = failed > 0 && added === 0 ? showFailToast : showSuccessToast
  if (isBatch) {
    const result = translate('gui.study.batchResult', { added, duplicates })
    const failures = failed > 0 ? translate('gui.study.batchFailed', { failed }) : ''
    tell({ message: result + failures, position: 'top' })
    return
  }
  const outcome = failed > 0 ? 'failed' : duplicates > 0 ? 'duplicate' : 'added'
  tell({ message: translate(`gui.study.${outcome}`), position: 'top' })
}

const keyOf = (fen: string | null | undefined) => fenPositionKey(fen) ?? ''

function pathTo(position: MoveTreeNode): string[] {
  const path: string[] = []
  for (let node = position; node.parent; node = node.parent) path.push(node.move)
  return path.toReversed()
}

function findPosition(root: MoveTreeNode, { path, played }: PendingCard) {
  let position = root
  for (const move of path) {
    const next = position.getChildByUciMove(move)
    if (!next) return null
    position = next
  }
  return { position, played: played === null ? null : position.getChildByUciMove(played) }
}

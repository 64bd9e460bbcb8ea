/*
 * Turns positions of the game into cards and saves them in a notebook of the signed-in user. A
 * position is analysed and built into a card by makeCard, then saveStudyCards checks the login,
 * looks for cards that exist, asks for the notebook and creates what is missing. A guest's
 * positions wait as move paths in the tab and go through the same steps after the login. What was
 * saved is remembered by position, so the page can lead to the card.
 */
import { showFailToast, showSuccessToast, showToast } from 'vant'
import { computed, ref, shallowReactive, watch } from 'vue'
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
import { useEngineStore } from '@/engine/engineStore'
import { translate } from '@/locales'
import { apiData } from '@/services/records/apiData'
import { gameRecordsApi } from '@/services/records/gameRecordsApi'
import { failureText } from '@/services/records/libraryError'
import { useAuthStore } from '@/stores/auth'
import { useLibraryStore } from '@/stores/library'
import { shortId } from '@/stores/reading/shortId'
import { useRecordChangesStore } from '@/stores/recordChanges'
import { requireLogin } from '@/stores/requireLogin'
import type { GameState } from '../game/useGameState'
import type { RecordIdentity } from '../record/useRecordIdentity'
import { type PendingCard, keepPendingCards, takePendingCards } from './pendingCards'
import { useNotebookChoice } from './useNotebookChoice'

/** So many positions are looked up in one request. */
const LOOKUP_SIZE = 50
/** Each may be in several notebooks. */
const LARGEST_PAGE = 200

export type StudyCards = ReturnType<typeof useStudyCards>

/**
 * The owner is stored so that a card noted under one account isn't offered under the next one on
 * the same page.
 */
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
  /** Finds out which moves of a position are good, unless that is known. */
  analyze: (position: MoveTreeNode) => Promise<unknown>
}

/** Keeps positions of the game on the board as cards in a mistake book. */
export function useStudyCards({ game, identity, flushLocalSave, analyze }: StudyCardsOptions) {
  const auth = useAuthStore()
  const engine = useEngineStore()
  const library = useLibraryStore()
  const router = useRouter()
  const notebook = useNotebookChoice()
  const isSearching = ref(false)
  const studyBusy = ref(false)
  /** What this page knows of, by position. */
  const known = shallowReactive(new Map<string, SavedCard>())
  const changes = useRecordChangesStore()
  // With a sync flush each removal is handled by itself; a batched watcher would see only the last
  // of several changes made in one tick. Deleting entries of a Map while walking through it is
  // allowed.
  watch(
    () => changes.change,
    (change) => {
      if (!change || !('removed' in change)) return
      for (const [position, { recordId }] of known) {
        if (change.removed.includes(recordId)) known.delete(position)
      }
    },
    { flush: 'sync' },
  )

  function buildStudyCtx(position: MoveTreeNode): CardOrigin {
    const { currentRecordId, currentRecordTitle, currentRecordMeta, readonlyRecord } = identity
    const id = currentRecordId.value
    // The user's own record comes first, then one opened for reading only. With neither, the title
    // is the untitled text and both player names are empty.
    const info = currentRecordMeta.value ?? readonlyRecord.value
    const recordTitle = info ? currentRecordTitle.value : translate('saveGame.untitled')
    // A local id is replaced by null, so a card refers only to a record that has another kind of
    // id.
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

  // Moves instead of nodes, because the item may have to outlive the page; findPosition walks them
  // back to nodes.
  function studyItemOf(position: MoveTreeNode, played: MoveTreeNode | null): PendingCard {
    return { path: pathTo(position), played: played?.move ?? null }
  }

  /** Null, after a word about it, for a position of which nothing can be found out. */
  async function makeCard(
    position: MoveTreeNode,
    played: MoveTreeNode | null,
  ): Promise<PositionCard | null> {
    isSearching.value = true
    // Right after the start of the page there may be none yet.
    engine.initEngine()
    // A search that breaks off is only logged. The card is then built from whatever the position
    // already has, and only if that isn't enough does the user hear of it.
    await analyze(position)
      .catch((error: unknown) => console.warn('[study] The search for a card broke off', error))
      .finally(() => (isSearching.value = false))
    const card = buildPositionCard(position, played, buildStudyCtx(position))
    if (!card) {
      // An engine that gave up has its own text; otherwise the user is told that analysis is
      // needed.
      const reason = engine.engineGaveUp ? engine.giveUpText : 'gui.study.needAnalysis'
      showToast({ message: translate(reason), position: 'top' })
    }
    return card
  }

  /** A guest is offered the login. What he wanted to save is saved when he comes back. */
  function requireAccount(items: readonly PendingCard[]): boolean {
    // The action name matches the key under which resumePendingStudy is registered in
    // useAnalysisGame.
    return requireLogin({
      redirect: router.currentRoute.value.fullPath,
      pendingAction: 'addToStudy',
      // The paths are of use only together with the game they lead through, so both are stored
      // before the page is left.
      async beforeNavigate() {
        flushLocalSave()
        keepPendingCards(items)
      },
    })
  }

  async function saveStudyCards(
    cards: readonly PositionCard[],
    isBatch: boolean,
    items: readonly PendingCard[],
  ): Promise<void> {
    // The login is asked for last, so neither an empty list nor a second tap during a save sends a
    // guest away.
    if (studyBusy.value || cards.length === 0 || !requireAccount(items)) return
    studyBusy.value = true
    try {
      // Another device may have made the first mistake book meanwhile, or deleted the last one.
      const [existing] = await Promise.all([findExisting(cards), library.refresh().catch(() => {})])
      // Notebooks are marked as holding the card only when a single one is saved; for a batch no
      // such mark is made.
      const holding = cards.length === 1 ? existing.flatMap(notebooksOf) : []
      const chosen = await notebook.chooseNotebook(new Set(holding))
      // When the user closes the sheet, nothing is saved and nothing is reported.
      if (chosen) report(await saveInto(chosen.id, cards, existing), isBatch)
    } catch (error) {
      console.warn('[study] No card was saved', error)
      showFailToast({ message: failureWords(error), position: 'top' })
    } finally {
      studyBusy.value = false
    }
  }

  async function saveInto(
    collectionId: string,
    cards: readonly PositionCard[],
    existing: readonly GameRecord[],
  ): Promise<SavingOutcome> {
    // Each card adds to exactly one of the three counts, so together they come to the number of
    // cards.
    const outcome: SavingOutcome = { added: 0, duplicates: 0, failed: 0, reason: '' }
    const owner = auth.user?.id ?? ''
    const note = (fen: string, recordId: string) =>
      known.set(keyOf(fen), { owner, collectionId, recordId })
    // Only the chosen notebook counts for duplicates; a card that is in another one can be saved
    // here too.
    const here = existing.filter((record) => notebooksOf(record).includes(collectionId))
    const present = new Map(here.map((record) => [keyOf(record.fen), record]))
    for (const card of cards) {
      const same = present.get(keyOf(card.fen))
      if (same) {
        // A duplicate is noted as well, so the page can open the card that was there before.
        note(card.fen, same.id)
        outcome.duplicates += 1
        continue
      }
      try {
        const fields = { ...card, collection_id: collectionId, client_id: crypto.randomUUID() }
        const created = await library.createRecord(fields, 'cloud')
        note(card.fen, created.id)
        // Makes later cards of this batch see the new one. Positions P, Q, P saved into an empty
        // notebook give 2 added and 1 duplicate.
        present.set(keyOf(card.fen), created)
        outcome.added += 1
      } catch (error) {
        // One failure doesn't stop the batch; the cards after it are still tried.
        console.warn('[study] A card could not be saved', error)
        outcome.failed += 1
        outcome.reason = failureWords(error)
      }
    }
    return outcome
  }

  /** The cards of these positions, whichever notebooks they are in. */
  async function findExisting(cards: readonly PositionCard[]): Promise<GameRecord[]> {
    const found: GameRecord[] = []
    // The requests run one after another: 120 cards take three, for 50, 50 and 20 positions.
    for (let start = 0; start < cards.length; start += LOOKUP_SIZE) {
      const fen = cards.slice(start, start + LOOKUP_SIZE).map((card) => card.fen)
      const query = { kind: 'position', fen, page_size: LARGEST_PAGE } as const
      found.push(...(await apiData(gameRecordsApi.list(query))).items)
    }
    return found
  }

  /** The card of this position, as far as this page has seen it saved. */
  function savedCardFor(position: MoveTreeNode | null): SavedCard | null {
    // A guest has no id, which equals no stored owner, so he gets null here.
    const saved = known.get(keyOf(position?.getFen()))
    return saved && saved.owner === auth.user?.id ? saved : null
  }

  function openSaved({ collectionId, recordId }: SavedCard): void {
    const query = { focus: shortId(recordId) }
    // The check runs beside the navigation, so the page opens without waiting for the answer.
    void router.push({ path: `/records/collection/${collectionId}`, query })
    void checkSaved(recordId)
  }

  /** Another device may have deleted the card. Then its position can be saved again. */
  async function checkSaved(recordId: string): Promise<void> {
    const found = await apiData(gameRecordsApi.memberships([recordId])).catch(() => null)
    // A failed request proves nothing and leaves the card known. An answer without the id is
    // passed to the store that the watcher above listens to.
    if (found && !found.items[recordId]) changes.removed([recordId])
  }

  /** Saves what waited for the login, when the game still has those positions. */
  async function resumePendingStudy(): Promise<void> {
    const items = takePendingCards()
    const cards: PositionCard[] = []
    // One position at a time, so each search ends before the next begins. A position that can't be
    // found or judged is left out and the others go on.
    for (const item of items) {
      const found = findPosition(game.moveTree.getRoot(), item)
      if (!found) showToast({ message: translate('gui.study.pathNotFound'), position: 'top' })
      const card = found && (await makeCard(found.position, found.played))
      if (card) cards.push(card)
    }
    // The items go along again, so that they are kept once more if the login is still missing.
    await saveStudyCards(cards, cards.length > 1, items)
  }

  /** Empty while nothing is done for a card. */
  const cardProgress = computed(() => {
    // Saving comes before searching when both are under way.
    if (studyBusy.value) return translate('gui.movePanel.savingCard')
    return isSearching.value ? translate('gui.movePanel.analyzingCard') : ''
  })

  return {
    ...notebook,
    cardProgress,
    makeCard,
    studyItemOf,
    requireAccount,
    saveStudyCards,
    savedCardFor,
    openSaved,
    resumePendingStudy,
  }
}

interface SavingOutcome {
  added: number
  duplicates: number
  failed: number
  /** Of the last failure. */
  reason: string
}

function report({ added, duplicates, failed, reason }: SavingOutcome, isBatch: boolean): void {
  // The failure style is for the case that nothing was added. With 3 added and 1 failed, the
  // success toast appears with the failure count appended.
  const tell = failed > 0 && added === 0 ? showFailToast : showSuccessToast
  if (isBatch) {
    const result = translate('gui.study.batchResult', { added, duplicates })
    const failures = failed > 0 ? translate('gui.study.batchFailed', { failed }) : ''
    tell({ message: result + failures, position: 'top' })
    return
  }
  // A single card either failed, which leaves a reason, or was a duplicate, or was added.
  const message = reason || translate(`gui.study.${duplicates > 0 ? 'duplicate' : 'added'}`)
  tell({ message, position: 'top' })
}

const failureWords = (error: unknown) => failureText(error, translate('gui.study.failed'))

const notebooksOf = ({ collection_ids = [] }: GameRecord) => collection_ids

const keyOf = (fen: string | null | undefined) => fenPositionKey(fen) ?? ''

/**
 * Climbs from the position to the root and turns the list round. The root has no parent and adds
 * no move, so its own path is empty.
 */
function pathTo(position: MoveTreeNode): string[] {
  const path: string[] = []
  for (let node = position; node.parent; node = node.parent) path.push(node.move)
  return path.toReversed()
}

/**
 * The reverse of pathTo. One missing move on the way gives null, while an empty path gives the
 * root. The played move is looked up only after that, and its absence doesn't make the position
 * count as lost.
 */
function findPosition(root: MoveTreeNode, { path, played }: PendingCard) {
  let position = root
  for (const move of path) {
    const next = position.getChildByUciMove(move)
    if (!next) return null
    position = next
  }
  return { position, played: played === null ? null : position.getChildByUciMove(played) }
}

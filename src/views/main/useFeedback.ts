import { onScopeDispose, ref } from 'vue'
import { useRouter } from 'vue-router'
import type { KestruneInfo } from '@/core/kestrune/info'
import { nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
import type { Xiangqi } from '@/core/game/xiangqi'
import { moveTreeToPlain } from '@/core/tree/moveTreeNode'
import { countPlies, mainLineNodes } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import { type FeedbackGame, provideCurrentGame } from '@/stores/feedbackGame'

/** From here on there is room for the form over the board. */
const DIALOG_WIDTH = 768

/** The way to the feedback form, which can take the game on the board along. */
export function useFeedback(game: Xiangqi, getInfo: () => KestruneInfo) {
  const router = useRouter()
  const showFeedbackDialog = ref(false)
  onScopeDispose(provideCurrentGame(feedbackGame))

  function openFeedback(): void {
    if (window.innerWidth >= DIALOG_WIDTH) showFeedbackDialog.value = true
    else void router.push('/feedback')
  }

  function feedbackGame(): FeedbackGame | null {
    const root = game.moveTree.getRoot()
    if (root.next.length === 0) return null
    const write = (top: PlainMoveNode) => nodeToData_DhtmlXQ(top, getInfo())
    return {
      full: () => write(moveTreeToPlain(root)),
      mainline: () => write(mainLineOf(moveTreeToPlain(root))),
      fen: game.getFen(),
      ply: countPlies(game.moveTree),
    }
  }

  return { showFeedbackDialog, openFeedback }
}

/** The game without its variations. */
function mainLineOf(top: PlainMoveNode): PlainMoveNode {
  const line = mainLineNodes(top)
  for (const [index, node] of line.entries()) {
    node.next = line.slice(index + 1, index + 2)
    node.defaultIndex = 0
  }
  return top
}

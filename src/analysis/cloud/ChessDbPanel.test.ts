// @vitest-environment happy-dom
import { beforeAll, expect, test } from 'vitest'
import type { ChessDbResult, CloudMoveType } from '@/engine/cloud/cloudAnswer'
import { applyLocale } from '@/locales'
import { showComponent } from '../../../tests/support/showComponent'
import ChessDbPanel from './ChessDbPanel.vue'

// The expected texts below are the English ones.
beforeAll(() => applyLocale('en-US'))

/**
 * The name is the move in capitals, which shows whether a row prints the name or the raw move.
 */
function cloudMove(move: string, score: number, type: CloudMoveType) {
  return { move, score, type, chn_move_name: move.toUpperCase() }
}

test('lists the moves with their scores from the side at the bottom', async () => {
  const result: ChessDbResult = {
    msg: '',
    side: 'b',
    moveList: [
      cloudMove('h9g7', 12, 'normal'),
      cloudMove('b9c7', 0, 'egtb'),
      cloudMove('c9e7', -29_995, 'egtb'),
    ],
  }
  const played: string[] = []
  const { find, texts, update } = showComponent(ChessDbPanel, {
    result,
    perspective: 'w',
    onSelectMove: (move: string) => played.push(move),
  })
  expect(texts('.head')).toEqual(['Move Red Score'])
  // The scores are Black's and Red sits at the bottom, so 12 turns into -12. Black's -29_995 reads
  // as a mate for Red.
  expect(texts('.row')).toEqual(['1 H9G7 -12', '2 B9C7 Draw', '3 C9E7 Red mates in 5'])
  await update({ perspective: 'b' })
  // Turning the board changes the sign of a plain score. A draw and a mate read the same from both
  // sides, as the mate names its winner.
  expect(texts('.row .score')).toEqual(['12', 'Draw', 'Red mates in 5'])
  find('.row', 1).click()
  expect(played).toEqual(['b9c7'])
})

test('the button of a function that is switched off looks so, and still answers', () => {
  let asked = 0
  const { find, texts } = showComponent(ChessDbPanel, {
    queryEnabled: false,
    featureDisabled: true,
    onEnable: () => (asked += 1),
  })
  expect(texts('p')).toEqual(['This feature is under maintenance and temporarily unavailable'])
  // Marked by aria-disabled, because a button with the real disabled attribute would swallow the
  // click that follows.
  expect(find('button').getAttribute('aria-disabled')).toBe('true')
  find('button').click()
  expect(asked).toBe(1)
})

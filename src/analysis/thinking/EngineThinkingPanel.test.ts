// @vitest-environment happy-dom
import { beforeAll, expect, test, vi } from 'vitest'
import { START_FEN } from '@/core/board/position'
import { applyLocale } from '@/locales'
import { showComponent } from '../../../tests/support/showComponent'
import EngineThinkingPanel from './EngineThinkingPanel.vue'
import type { EngineThinkingRow, PickedLine } from './thinkingDetail'

beforeAll(() => applyLocale('en-US'))

/**
 * A row of the starting position with two moves. Its score grows with its rank, 10 for the first
 * and 30 for the third, which lets a test tell the rows apart; fields in more win over the
 * defaults.
 */
function engineRow(multipv: number, more: Partial<EngineThinkingRow> = {}): EngineThinkingRow {
  return {
    type: 'engine',
    board_side: 'w',
    move_side: 'b',
    fen: START_FEN,
    pvMoves: ['h9g7', 'h2e2'],
    pvChn: 'H8+7 C2=5',
    multipv,
    depth: 12,
    time: 3420,
    nps: 1_648_300,
    score: { cp: 10 * multipv },
    ...more,
  }
}

test('without lines it says what the engine does', async () => {
  const { texts, update } = showComponent(EngineThinkingPanel, { engineMode: 'off' })
  expect(texts('.empty button')).toEqual(['Start analysis'])
  await update({ engineMode: 'analyze' })
  expect(texts('.list')).toEqual(['Analyzing…'])
  await update({ engineMode: 'play' })
  expect(texts('.list')).toEqual(['No analysis results available'])
})

test('above the lines of other positions stands why this one has none', async () => {
  const { texts } = showComponent(EngineThinkingPanel, {
    engineMode: 'analyze',
    details: [[engineRow(1)]],
    boardFen: 'mated',
    obstacle: 'Black is checkmated',
  })
  // The row belongs to START_FEN and the board shows something else. The obstacle comes first in
  // the list, and the row is still there as the one elsewhere.
  expect(texts('.list > *')[0]).toBe('Black is checkmated')
  expect(texts('.elsewhere')).toHaveLength(1)
})

test('a line that has not come yet keeps its place between the others', async () => {
  const first = engineRow(1)
  // Rank 2 is left out between 1 and 3. The third row's mate of -2 is bad for board_side w, which
  // makes it Black's.
  const details = [[first, engineRow(3, { score: { mate: -2 } })]]
  const { texts, find, update } = showComponent(EngineThinkingPanel, { details, multiPv: 3 })
  // 3420 ms read as 3.4s, and 1,648,300 nodes a second as 1648K.
  expect(texts('.head')).toEqual(['D12 3.4s 1648K'])
  expect(texts('.line')).toEqual(['1 Red 10 H8+7 C2=5', '2', '3 Black mates in 2 H8+7 C2=5'])
  expect(find('.line .move').className).toContain('of-black')

  // Three rows come although multiPv is 2, and none of them is dropped.
  await update({ details: [[first, engineRow(2), engineRow(3)]], multiPv: 2 })
  expect(texts('.line .score')).toEqual(['Red 10', 'Red 20', 'Red 30'])
})

test('a press meets the newest line although a new pass came in between', async () => {
  const picked: PickedLine[] = []
  const old = [engineRow(1), engineRow(2)]
  const { find, update } = showComponent(EngineThinkingPanel, {
    details: [old],
    multiPv: 2,
    onPvOpen: (line: PickedLine) => picked.push(line),
  })
  // The element is looked up before the new pass arrives and pressed after it.
  const move = find('.line:nth-of-type(2) [data-move="1"]')
  const newest = [engineRow(1), engineRow(2)]
  await update({ details: [newest, old] })
  move.click()
  find('.line .rank').click()
  // A press on a move reports its index in the line, one on the rank reports null.
  expect(picked.map(({ detail, index }) => [detail, index])).toEqual([
    [newest[1], 1],
    [newest[0], null],
  ])
})

test('with several lines, what a thorough analysis says stands in the newest pass', () => {
  const thorough = {
    barVisible: true,
    loading: false,
    chipText: 'Thorough analysis',
    rowsVisible: true,
    rows: [{ move: 'h2e2', name: 'C2=5', win: '52.0', accepted: true }],
  }
  const details = [[engineRow(1), engineRow(2)], [engineRow(1)]]
  const { texts } = showComponent(EngineThinkingPanel, { details, multiPv: 2, thorough })
  // Passes stand newest first, so the first text holds the verdict and the second doesn't.
  expect(texts('.pass').map((text) => text.includes('C2=5 52.0% OK'))).toEqual([true, false])
})

test('a move that is named but not known can only be opened with its line', () => {
  const onPvOpen = vi.fn()
  // The first line names two moves in pvChn but has one in pvMoves, the second has no position,
  // and the third is a book entry with a single move.
  const details = [
    [engineRow(1, { pvMoves: ['h9g7'] })],
    [{ ...engineRow(1), fen: '' }],
    [
      {
        type: 'book',
        board_side: 'b',
        side: 'w',
        move_side: 'w',
        pv: 'h2e2',
        pvChn: 'C2=5',
        score: { cp: -4 },
        book: 'My openings',
      },
    ],
  ]
  const { host, texts } = showComponent(EngineThinkingPanel, { details, onPvOpen })
  expect(texts('.card .head')).toEqual([
    'Red 10 D12 3.4s 1648K',
    'Red 10 D12 3.4s 1648K',
    'Book -4 Book',
  ])
  for (const move of host.querySelectorAll<HTMLElement>('[data-move]')) move.click()
  // Pressing each element with a move index opens two lines, one at move 0 and one without a move.
  expect(onPvOpen.mock.calls.map(([{ index }]) => index)).toEqual([0, null])
})

/*
 * Checks which targets shareGroups offers in four situations, in which groups and in which order.
 */
import { expect, it } from 'vitest'
import { type ShareOptions, type ShareTargetValue, shareGroups } from './shareTargets'

const FILES = ['downloadXQF', 'downloadCBR', 'downloadPGN'] as const
const LINKS_AND_PICTURES: ShareTargetValue[] = [
  'copyFenUrl',
  'copyMoveListUrl',
  'generateGif',
  'exportImage',
]

// Where every target of a group falls away, the group itself must be missing, not empty: a local
// record is left with one group.
it.each<[Partial<ShareOptions>, ShareTargetValue[][]]>([
  [
    { jieqi: true },
    [
      LINKS_AND_PICTURES,
      ['copyFen', 'copyFenMoves', 'copyMoveList', 'copyDhtml', ...FILES, 'copyPgn'],
    ],
  ],
  [
    { omit: [...LINKS_AND_PICTURES, ...FILES] },
    [['copyFen', 'copyFenMoves', 'copyMoveList', 'copyDhtml']],
  ],
  [{ mode: 'record' }, [['copyMoveListUrl'], ['copyMoveList', 'copyDhtml', ...FILES]]],
  [{ mode: 'record', localRecord: true }, [['copyMoveList', 'copyDhtml', ...FILES]]],
])('offers with %j what makes sense there', (options, values) => {
  // Each row names only what differs from an ordinary game on the board.
  const groups = shareGroups({
    mode: 'board',
    localRecord: false,
    jieqi: false,
    omit: [],
    ...options,
  })
  expect(groups.map(({ targets }) => targets.map(({ value }) => value))).toEqual(values)
})

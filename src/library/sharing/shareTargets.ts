import {
  PhBracketsSquare,
  PhFileArrowDown,
  PhGif,
  PhGridNine,
  PhImage,
  PhLink,
  PhListNumbers,
  PhShareNetwork,
  PhTextAlignLeft,
} from '@phosphor-icons/vue'
import type { Component } from 'vue'

export type ShareTargetValue =
  | 'copyFenUrl'
  | 'copyMoveListUrl'
  | 'generateGif'
  | 'exportImage'
  | 'copyFen'
  | 'copyFenMoves'
  | 'copyMoveList'
  | 'copyDhtml'
  | 'downloadXQF'
  | 'downloadCBR'
  | 'downloadPGN'
  | 'copyPgn'

interface ShareTarget {
  value: ShareTargetValue
  icon: Component
  textKey: string
  /** Only for the game on the board, not for a record of a list. */
  boardOnly?: boolean
  /** Only for a game of covered pieces. */
  jieqiOnly?: boolean
}

export interface ShareGroup {
  titleKey: string
  targets: readonly ShareTarget[]
}

const GROUPS: readonly ShareGroup[] = [
  {
    titleKey: 'gui.share.groupShare',
    targets: [
      { value: 'copyFenUrl', icon: PhLink, textKey: 'gui.share.fenUrl', boardOnly: true },
      { value: 'copyMoveListUrl', icon: PhShareNetwork, textKey: 'gui.share.moveListUrl' },
      { value: 'generateGif', icon: PhGif, textKey: 'gui.share.gif', boardOnly: true },
      { value: 'exportImage', icon: PhImage, textKey: 'gui.share.image', boardOnly: true },
    ],
  },
  {
    titleKey: 'gui.share.groupExport',
    targets: [
      { value: 'copyFen', icon: PhGridNine, textKey: 'gui.share.fen', boardOnly: true },
      {
        value: 'copyFenMoves',
        icon: PhListNumbers,
        textKey: 'gui.share.fenMoves',
        boardOnly: true,
      },
      { value: 'copyMoveList', icon: PhTextAlignLeft, textKey: 'gui.share.moveList' },
      { value: 'copyDhtml', icon: PhBracketsSquare, textKey: 'gui.share.dhtml' },
      { value: 'downloadXQF', icon: PhFileArrowDown, textKey: 'gui.share.xqf' },
      { value: 'downloadCBR', icon: PhFileArrowDown, textKey: 'gui.share.cbr' },
      { value: 'downloadPGN', icon: PhFileArrowDown, textKey: 'gui.share.pgn' },
      {
        value: 'copyPgn',
        icon: PhBracketsSquare,
        textKey: 'jieqiUi.share.copyPgn',
        jieqiOnly: true,
      },
    ],
  },
]

export interface ShareOptions {
  /** The game on the board, or a record of a list. */
  mode: 'board' | 'record'
  /** The record is kept on this device, so that no link can lead to it. */
  localRecord: boolean
  jieqi: boolean
  omit: readonly ShareTargetValue[]
}

/** What is offered, without the groups of which nothing is left. */
export function shareGroups({ mode, localRecord, jieqi, omit }: ShareOptions): ShareGroup[] {
  const isOffered = ({ value, boardOnly, jieqiOnly }: ShareTarget) =>
    !omit.includes(value) &&
    (jieqi || !jieqiOnly) &&
    (mode === 'board' || !(boardOnly || (localRecord && value === 'copyMoveListUrl')))
  return GROUPS.map(({ titleKey, targets }) => ({
    titleKey,
    targets: targets.filter(isOffered),
  })).filter(({ targets }) => targets.length > 0)
}

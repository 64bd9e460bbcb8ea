import {
  DEFAULT_THOROUGH_DEPTH,
  DEFAULT_THOROUGH_MAX_MOVES,
  DEFAULT_THOROUGH_MOVETIME,
} from '@/core/evaluation/thoroughLimits'
import { translate } from '@/locales'
import {
  DEFAULT_BOARD_SKIN_BASE,
  DEFAULT_PIECE_SKIN_BASE,
  DEFAULT_SKIN_PARAMS,
  type SkinDescriptor,
  toSkinDescriptor,
} from '@/services/skinRecord'
import type { TextScale } from '@/services/textScale'
import { DEFAULT_ARROW_HEAD_ANGLE, type DisplayMode, type HaloSpeed } from './displayPresets'

const DEFAULT_SKIN_AUTHOR = 'Qivora'

/** Option values under the engine's own option names. */
export type EngineSettings = {
  Threads: number
  /** Megabytes. */
  Hash: number
  MultiPV: number
  'Skill Level': number
  'Repetition Rule': string
  'Sixty Move Rule': boolean
  ScoreType: string
  'Mate Threat Depth': number
}

export interface ThinkingSettings {
  /** Seconds per move of the playing engine; 0 means no time limit, it then moves at `depth`. */
  movetime: number
  depth: number
  enable_hint: boolean
  /** Engine arrows on the board while analysing. */
  analyze_hint: boolean
  chessdb: {
    query: boolean
    auto_move: boolean
    /** The playing engine takes cloud moves only while fewer moves than this have been played. */
    disable_ply: number
    /** Endgame answers count at any move number. */
    always_use_egtb: boolean
  }
  book: {
    auto_move: 'off' | 'best' | 'random' | 'weighted'
    /** null accepts any score. */
    min_score: number | null
    /** 0 means no limit. */
    min_games: number
    max_ply: number
  }
}

export type LowerPanel = 'engine' | 'chessdb' | 'book' | 'graph' | 'note'
export type WorkspacePlacement = 'center' | 'left'
export type BoardCrop = Record<string, 'original'>

export interface UiSettings {
  /** null until the platform's language has been looked at. */
  language: string | null
  showBoardLabel: boolean
  playSound: boolean
  playSelectSound: boolean
  /** Seconds. */
  animationTime: number
  displayMode: DisplayMode
  textScale: TextScale
  /** "Hash" follows "Threads"; null leaves the decision to the next engine start. */
  hashAuto: boolean | null
  /** The next engine start sets "Threads" to the balanced preset. */
  threadsInit: boolean
  haloSpeed: HaloSpeed
  /** Percent. */
  pieceScaleRate: number
  /** Degrees. */
  arrowHeadAngle: number
  showMoveVariantsArrow: boolean
  showMoveQuality: boolean
  showEvalBar: boolean
  /** Whole-game analysis: "thorough", or anything else for the quick one. */
  autoAnalyzeMode: string
  thoroughDepth: number
  /** Seconds per candidate. */
  thoroughMovetime: number
  /** 0 means no limit. */
  thoroughNodes: number
  thoroughMaxMoves: number
  /** Pixels. */
  movePanelExtraHeight: number
  /** Wide layout: shares of the window and of its columns; 0 leaves them to the layout. */
  desktopBoardRatio: number
  desktopBoardRatioCustom: boolean
  desktopPanelSplit: number
  desktopLeftRatio: number
  desktopLeftPanelSplit: number
  workspacePlacement: WorkspacePlacement
  workspacePlacementCustom: boolean
  lowerPanel: LowerPanel
  tourSeen: boolean
  drawerUsed: boolean
  menuHintShows: number
  lastMoveMarker: 'halo' | 'skin'
  selectionStyle: 'lift' | 'box'
  /** Board skins shown untrimmed; the others are trimmed and enlarged. */
  boardCrop: BoardCrop
  boardSkin: SkinDescriptor
  pieceSkin: SkinDescriptor
}

export type AnalyzeScope = 'mainline' | 'all'

export const DEFAULT_BOARD_RATIO = 0.43

export function defaultEngineSettings(): EngineSettings {
  return {
    Threads: 1,
    Hash: 128,
    MultiPV: 1,
    'Skill Level': 20,
    'Repetition Rule': 'AsianRule',
    'Sixty Move Rule': false,
    ScoreType: 'Elo',
    'Mate Threat Depth': 6,
  }
}

export function defaultThinkingSettings(): ThinkingSettings {
  return {
    movetime: 1,
    depth: 60,
    enable_hint: true,
    analyze_hint: true,
    chessdb: { query: true, auto_move: true, disable_ply: 10, always_use_egtb: true },
    book: { auto_move: 'best', min_score: null, min_games: 0, max_ply: 30 },
  }
}

export function defaultUiSettings(): UiSettings {
  return {
    language: null,
    showBoardLabel: true,
    playSound: true,
    playSelectSound: true,
    animationTime: 0.2,
    displayMode: 'analyze',
    textScale: 'auto',
    hashAuto: true,
    threadsInit: false,
    haloSpeed: 'standard',
    pieceScaleRate: 100,
    arrowHeadAngle: DEFAULT_ARROW_HEAD_ANGLE,
    showMoveVariantsArrow: true,
    showMoveQuality: true,
    showEvalBar: true,
    autoAnalyzeMode: '',
    thoroughDepth: DEFAULT_THOROUGH_DEPTH,
    thoroughMovetime: DEFAULT_THOROUGH_MOVETIME,
    thoroughNodes: 0,
    thoroughMaxMoves: DEFAULT_THOROUGH_MAX_MOVES,
    movePanelExtraHeight: 0,
    desktopBoardRatio: DEFAULT_BOARD_RATIO,
    desktopBoardRatioCustom: false,
    desktopPanelSplit: 0.55,
    desktopLeftRatio: 0,
    desktopLeftPanelSplit: 0,
    workspacePlacement: 'center',
    workspacePlacementCustom: false,
    lowerPanel: 'engine',
    tourSeen: false,
    drawerUsed: false,
    menuHintShows: 0,
    lastMoveMarker: 'halo',
    selectionStyle: 'lift',
    boardCrop: {},
    boardSkin: defaultBoardSkin(),
    pieceSkin: defaultPieceSkin(),
  }
}

export function defaultBoardSkin(): SkinDescriptor {
  return toSkinDescriptor({
    name: 'default',
    text: translate('settings.skinEnums.defaultBoardSkin'),
    author: DEFAULT_SKIN_AUTHOR,
    ext: 'webp',
    base: DEFAULT_BOARD_SKIN_BASE,
    params: { ...DEFAULT_SKIN_PARAMS.board },
  })
}

export function defaultPieceSkin(): SkinDescriptor {
  return toSkinDescriptor({
    name: 'default',
    text: translate('settings.skinEnums.defaultPieceSkin'),
    author: DEFAULT_SKIN_AUTHOR,
    ext: 'webp',
    base: DEFAULT_PIECE_SKIN_BASE,
    params: { ...DEFAULT_SKIN_PARAMS.piece },
  })
}

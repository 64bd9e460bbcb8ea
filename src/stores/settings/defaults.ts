import {
  DEFAULT_THOROUGH_DEPTH,
  DEFAULT_THOROUGH_MAX_MOVES,
  DEFAULT_THOROUGH_MOVETIME,
} from '@/core/evaluation/thoroughLimits'
import { isJsonObject } from '@/core/records/jsonValue'
import { translate } from '@/locales'
import {
  DEFAULT_BOARD_SKIN_BASE,
  DEFAULT_PIECE_SKIN_BASE,
  DEFAULT_SKIN_PARAMS,
  type SkinDescriptor,
  toSkinDescriptor,
} from '@/services/skinRecord'
import { type TextScale, normalizeTextScale } from '@/services/textScale'
import { type BoardCrop, sanitizeBoardCrop } from './boardCrop'
import { DEFAULT_ARROW_HEAD_ANGLE, DISPLAY_MODES, HALO_SPEEDS } from './displayPresets'
import {
  type ValuesOf,
  boolean,
  initialValues,
  number,
  oneOf,
  orNull,
  readBoolean,
  readFinite,
  readText,
  text,
} from './settingKinds'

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

export const THINKING_SETTINGS = {
  /** Seconds per move of the playing engine; 0 means no time limit, it then moves at `depth`. */
  movetime: number(1),
  depth: number(60),
  enable_hint: boolean(true),
  /** Engine arrows on the board while analysing. */
  analyze_hint: boolean(true),
}

export const CLOUD_SETTINGS = {
  query: boolean(true),
  auto_move: boolean(true),
  /** The playing engine takes cloud moves only while fewer moves than this have been played. */
  disable_ply: number(10),
  /** Endgame answers count at any move number. */
  always_use_egtb: boolean(true),
}

export const BOOK_SETTINGS = {
  auto_move: oneOf(['off', 'best', 'random', 'weighted'], 'best'),
  /** null accepts any score. */
  min_score: orNull(null, readFinite),
  /** 0 means no limit. */
  min_games: number(0),
  max_ply: number(30),
}

export type ThinkingSettings = ValuesOf<typeof THINKING_SETTINGS> & {
  chessdb: ValuesOf<typeof CLOUD_SETTINGS>
  book: ValuesOf<typeof BOOK_SETTINGS>
}

export const DEFAULT_BOARD_RATIO = 0.43

/** What the user chose for the screens. A line here is all that a new setting needs to be kept. */
export const UI_SETTINGS = {
  /** null until the platform's language has been looked at. */
  language: { initial: (): string | null => null, read: readText },
  showBoardLabel: boolean(true),
  playSound: boolean(true),
  playSelectSound: boolean(true),
  /** Seconds. */
  animationTime: number(0.2),
  displayMode: oneOf(DISPLAY_MODES, 'analyze'),
  textScale: { initial: (): TextScale => 'auto', read: normalizeTextScale },
  /** "Hash" follows "Threads"; null leaves the decision to the next engine start. */
  hashAuto: orNull(true, readBoolean),
  /** The next engine start sets "Threads" to the balanced preset. */
  threadsInit: boolean(false),
  haloSpeed: oneOf(HALO_SPEEDS, 'standard'),
  /** Percent. Without a size the board would stand without pieces. */
  pieceScaleRate: number(100, (rate) => rate > 0),
  /** Degrees. */
  arrowHeadAngle: number(DEFAULT_ARROW_HEAD_ANGLE),
  showMoveVariantsArrow: boolean(true),
  showMoveQuality: boolean(true),
  showEvalBar: boolean(true),
  /** Whole-game analysis: "thorough", or anything else for the quick one. */
  autoAnalyzeMode: text(''),
  thoroughDepth: number(DEFAULT_THOROUGH_DEPTH),
  /** Seconds per candidate. */
  thoroughMovetime: number(DEFAULT_THOROUGH_MOVETIME),
  /** 0 means no limit. */
  thoroughNodes: number(0),
  thoroughMaxMoves: number(DEFAULT_THOROUGH_MAX_MOVES),
  /** Pixels. */
  movePanelExtraHeight: number(0),
  /** Wide layout: shares of the window and of its columns; 0 leaves them to the layout. */
  desktopBoardRatio: number(DEFAULT_BOARD_RATIO),
  desktopBoardRatioCustom: boolean(false),
  desktopPanelSplit: number(0.55),
  desktopLeftRatio: number(0, (ratio) => ratio >= 0),
  desktopLeftPanelSplit: number(0, (split) => split === 0 || (split >= 0.25 && split <= 0.75)),
  workspacePlacement: oneOf(['center', 'left'], 'center'),
  workspacePlacementCustom: boolean(false),
  /** The screen knows which there are. */
  lowerPanel: text('engine'),
  tourSeen: boolean(false),
  drawerUsed: boolean(false),
  menuHintShows: number(0),
  lastMoveMarker: oneOf(['halo', 'skin'], 'halo'),
  selectionStyle: oneOf(['lift', 'box'], 'lift'),
  boardCrop: { initial: (): BoardCrop => ({}), read: readBoardCrop },
  boardSkin: { initial: defaultBoardSkin, read: readSkin },
  pieceSkin: { initial: defaultPieceSkin, read: readSkin },
}

export type UiSettings = ValuesOf<typeof UI_SETTINGS>
export type WorkspacePlacement = UiSettings['workspacePlacement']

export type AnalyzeScope = 'mainline' | 'all'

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
    ...initialValues(THINKING_SETTINGS),
    chessdb: initialValues(CLOUD_SETTINGS),
    book: initialValues(BOOK_SETTINGS),
  }
}

export function defaultUiSettings(): UiSettings {
  return initialValues(UI_SETTINGS)
}

function readBoardCrop(stored: unknown): BoardCrop | undefined {
  return isJsonObject(stored) ? sanitizeBoardCrop(stored) : undefined
}

function readSkin(stored: unknown): SkinDescriptor | undefined {
  return isSkin(stored) ? stored : undefined
}

function isSkin(value: unknown): value is SkinDescriptor {
  return isJsonObject(value) && typeof value.name === 'string'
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

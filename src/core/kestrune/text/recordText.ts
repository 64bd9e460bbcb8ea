import type { PlainMoveNode } from '@/core/types'
import type { KestruneInfo } from '../info'
import { anyMove, RegExp as patterns } from '../notation/patterns'
import { defaultFen } from '../position/position'
import { replaceNbsp } from '../values'
import { dataToInfo_DHJHtmlXQ, dataToNode_DHJHtmlXQ } from './dhjHtmlXq'
import { dataToInfo_DhtmlXQ, dataToNode_DhtmlXQ, splitDhtmlXqGames } from './dhtmlXq'
import { findGames } from './findGames'
import { readGameText, withoutParentheses } from './gameText'
import { findPosition, readMainLine } from './mainLine'
import { dataToInfo_PFC, dataToNode_PFC } from './pfc'
import { dataToInfo_PGN, dataToNode_PGN } from './pgn'
import { type PgnPiece, readPgnPieces, splitPgnGames } from './pgnPieces'
import { readFinalResult } from './remarks'
import {
  plainTextTitle,
  readPlainText,
  readPlainTextInfo,
  splitPlainText,
  splitPlainTextGames,
} from './plainText'
import { dataToInfo_PlayOK, dataToNode_PlayOK, splitPlayOkGames } from './playOk'
import { dataToNode_QQNew } from './qq'
import { dataToNode_ShiJia } from './shiJia'

interface TextFormat {
  code: string
  occursIn: (text: string) => boolean
  readTree: (text: string) => PlainMoveNode | null
  /** Absent where the format holds nothing but the moves. */
  readInfo?: (text: string) => KestruneInfo
  /** Into the texts of its games, for formats that are copied or stored one behind the other. */
  split?: (text: string) => Iterable<string>
}

const PGN_MARK = '[Game "Chinese Chess"]'

/** In the order in which they are looked for: a text may hold the marks of several. */
const formats: readonly TextFormat[] = [
  {
    code: 'pfc',
    occursIn: (text) => firstMarkup(text) === '<n version',
    readTree: dataToNode_PFC,
    readInfo: dataToInfo_PFC,
  },
  {
    code: 'DhtmlXQ',
    occursIn: (text) => firstMarkup(text) === '[DhtmlXQ',
    readTree: (text) => markCut(dataToNode_DhtmlXQ(text), text, 'DhtmlXQ'),
    readInfo: dataToInfo_DhtmlXQ,
    split: splitDhtmlXqGames,
  },
  {
    code: 'DHJHtmlXQ',
    occursIn: (text) => firstMarkup(text) === '[DHJHtmlXQ',
    readTree: (text) => markCut(dataToNode_DHJHtmlXQ(text), text, 'DHJHtmlXQ'),
    readInfo: dataToInfo_DHJHtmlXQ,
    split: (text) => splitDhtmlXqGames(text, 'DHJHtmlXQ'),
  },
  {
    code: 'qqnew',
    occursIn: (text) => patterns().QQNew.test(text),
    readTree: dataToNode_QQNew,
  },
  {
    code: 'shijia',
    occursIn: (text) => patterns().ShiJia.test(text),
    readTree: dataToNode_ShiJia,
  },
  {
    code: 'pgn',
    occursIn: (text) => text.includes(PGN_MARK),
    readTree: dataToNode_PGN,
    readInfo: dataToInfo_PGN,
    split: splitTaggedGames,
  },
  {
    code: 'playok',
    occursIn: (text) => text.includes('START{'),
    readTree: dataToNode_PlayOK,
    readInfo: dataToInfo_PlayOK,
    split: splitPlayOkGames,
  },
  {
    code: 'text',
    occursIn: (text) => text.includes(plainTextTitle),
    readTree: readPlainText,
    readInfo: readPlainTextInfo,
    split: splitPlainTextGames,
  },
]

/** A text that names moves, but none that can be played. */
export class IllegalMoveError extends Error {
  override readonly name = 'IllegalMoveError'
  constructor(readonly move: string) {
    super(`The move ${move} can't be played`)
  }
}

/**
 * Reads a game from any text form: a known format, or else bare moves in any notation or a bare
 * position. A text that holds neither gives null, after the callback.
 */
export function dataToNode(
  text: string,
  format?: string | null,
  onFailure?: (() => void) | null,
): PlainMoveNode | null {
  try {
    const tree = readRecord(text, format)
    if (!tree) onFailure?.()
    return tree
  } catch (error) {
    if (!(error instanceof IllegalMoveError)) throw error
    onFailure?.()
    return null
  }
}

/** As `dataToNode`, but it says why there is no game where it can: throws `IllegalMoveError`. */
export function readRecord(text: string, format?: string | null): PlainMoveNode | null {
  const known = findFormat(formats, text, format)
  return known ? known.readTree(text) : readBareMoves(text)
}

/** Reads what the text says about its game; when it says nothing, the record is empty, after the callback. */
export function dataToInfo(
  data: string,
  format?: string | null,
  onFailure?: (() => void) | null,
): KestruneInfo {
  const text = replaceNbsp(data)
  const informed = formats.filter(({ readInfo }) => readInfo)
  const known = findFormat(informed, text.replaceAll("'", '"'), format)
  if (known?.readInfo) return known.readInfo(text)

  // Moves may stand under the tags of a PGN that doesn't name its game.
  const info = isAuto(format) ? { ...readFinalResult(text), ...dataToInfo_PGN(text) } : {}
  if (Object.keys(info).length === 0) onFailure?.()
  return info
}

/** The text of each game. What notes quote stays in them. */
export function splitGames(text: string): Iterable<string> {
  const format = findFormat(formats, text)
  if (!format) return splitTaggedGames(text)
  return format.split?.(text) ?? [text]
}

function* splitTaggedGames(text: string): Generator<string, void> {
  for (const pieces of splitPgnGames(text)) {
    if (hasTags(pieces)) yield joinPieces(pieces)
    else yield* splitBareGames(pieces)
  }
}

function* splitBareGames(pieces: readonly PgnPiece[]): Generator<string, void> {
  const { whole, moves } = withoutParentheses(readGameText(pieces), /[()（）]/g)
  let from = 0
  for (const { end } of findGames(moves, defaultFen)) {
    yield whole.slice(from, end)
    from = end
  }
}

const hasTags = (pieces: readonly PgnPiece[]) => pieces.some(({ kind }) => kind === 'tag')
const joinPieces = (pieces: readonly PgnPiece[]) => pieces.map(({ text }) => text).join('')

export function isDataHasBook(data: string, format?: string | null): boolean {
  const text = replaceNbsp(data)
  if (findFormat(formats, text, format)) return true
  const { Chinese, WXF, ICCS, Node, FenMini } = patterns()
  return [Chinese, WXF, ICCS, Node, FenMini].some((pattern) => pattern.test(text))
}

function isAuto(format?: string | null): boolean {
  return !format || format === 'auto'
}

function findFormat(
  candidates: readonly TextFormat[],
  text: string,
  format?: string | null,
): TextFormat | undefined {
  if (!isAuto(format)) return candidates.find(({ code }) => code === format)
  const own = withoutQuotes(text)
  const known = candidates.find(({ occursIn }) => occursIn(own))
  // A record may stand in braces as a whole.
  return known || holdsMoves(own) ? known : candidates.find(({ occursIn }) => occursIn(text))
}

/** Of records in markup the outer one begins first; the others stand in its comments. */
function firstMarkup(text: string): string | undefined {
  return /<n version|\[DhtmlXQ|\[DHJHtmlXQ/.exec(text)?.[0]
}

/**
 * Copied or broken off in the middle, a record lacks the end of its last field, or ends in a mark. Some are written
 * without the end of the whole.
 */
function markCut(tree: PlainMoveNode, text: string, form: string): PlainMoveNode {
  if (text.includes(`[/${form}]`)) return tree
  const lastField = text.slice(text.lastIndexOf(`[${form}_`))
  const [name] = lastField.slice(1).split(']', 1)
  const isWhole = lastField.includes(`[/${name}]`) && !/\[\/?\w*$/.test(text)
  return isWhole ? tree : { ...tree, isCut: true }
}

/** Notes and tags may hold whole records, which don't decide what a text is. */
function withoutQuotes(text: string): string {
  const [pgnAt, plainAt] = [text.indexOf(PGN_MARK), text.indexOf(plainTextTitle)]
  const isPlain = plainAt >= 0 && (pgnAt < 0 || plainAt < pgnAt)
  return (isPlain ? splitPlainText(text) : readPgnPieces(text))
    .map((piece) => {
      if (piece.kind === 'comment') return '{}'
      return piece.kind === 'tag' && piece.name !== 'Game' ? ' ' : piece.text
    })
    .join('')
}

function holdsMoves(text: string): boolean {
  return new RegExp(anyMove, 'i').test(text)
}

function readBareMoves(text: string): PlainMoveNode | null {
  const pieces = readPgnPieces(text)
  const tree = readMainLine(pieces, 'Chinese')
  if (tree.next.length > 0) return tree
  const position = findPosition(text)
  if (position !== null) return { ...tree, fen: position }
  if (tree.unplayed === undefined) return null
  if (hasTags(pieces)) return tree
  throw new IllegalMoveError(tree.unplayed)
}

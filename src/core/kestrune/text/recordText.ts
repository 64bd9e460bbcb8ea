import type { PlainMoveNode } from '@/core/types'
import type { KestruneInfo } from '../info'
import { stepListToNode } from '../notation/moveLists'
import { RegExp as patterns } from '../notation/patterns'
import { replaceNbsp } from '../values'
import { dataToInfo_DHJHtmlXQ, dataToNode_DHJHtmlXQ } from './dhjHtmlXq'
import { dataToInfo_DhtmlXQ, dataToNode_DhtmlXQ } from './dhtmlXq'
import { findPosition, readMainLine } from './mainLine'
import { dataToInfo_PFC, dataToNode_PFC, hasPfcElement } from './pfc'
import { dataToInfo_PGN, dataToNode_PGN } from './pgn'
import { readPgnPieces } from './pgnPieces'
import { isPlainText, readPlainText, readPlainTextInfo } from './plainText'
import { dataToInfo_PlayOK, dataToNode_PlayOK } from './playOk'
import { dataToNode_QQNew } from './qq'
import { dataToNode_ShiJia } from './shiJia'

interface TextFormat {
  code: string
  occursIn: (text: string) => boolean
  readTree: (text: string) => PlainMoveNode | null
  /** Absent where the format holds nothing but the moves. */
  readInfo?: (text: string) => KestruneInfo
}

/** In the order in which they are looked for: a text may hold the marks of several. */
const formats: readonly TextFormat[] = [
  {
    code: 'pfc',
    occursIn: (text) => text.includes('n version') && hasPfcElement(text),
    readTree: dataToNode_PFC,
    readInfo: dataToInfo_PFC,
  },
  {
    code: 'DhtmlXQ',
    occursIn: (text) => text.includes('[DhtmlXQ'),
    readTree: dataToNode_DhtmlXQ,
    readInfo: dataToInfo_DhtmlXQ,
  },
  {
    code: 'DHJHtmlXQ',
    occursIn: (text) => text.includes('[DHJHtmlXQ'),
    readTree: dataToNode_DHJHtmlXQ,
    readInfo: dataToInfo_DHJHtmlXQ,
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
    occursIn: (text) => text.includes('[Game "Chinese Chess"]'),
    readTree: dataToNode_PGN,
    readInfo: dataToInfo_PGN,
  },
  {
    code: 'playok',
    occursIn: (text) => text.includes('START{'),
    readTree: dataToNode_PlayOK,
    readInfo: dataToInfo_PlayOK,
  },
  {
    code: 'text',
    occursIn: isPlainText,
    readTree: readPlainText,
    readInfo: readPlainTextInfo,
  },
]

/**
 * Reads a game from any text form: a known format, or else bare moves in any notation or a bare
 * position. A text that holds neither gives null, after the callback.
 */
export function dataToNode(
  text: string,
  format?: string | null,
  onFailure?: (() => void) | null,
): PlainMoveNode | null {
  const known = findFormat(formats, text, format)
  const tree = known ? known.readTree(text) : readBareMoves(text)
  if (!tree) onFailure?.()
  return tree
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
  const info = isAuto(format) ? dataToInfo_PGN(text) : {}
  if (Object.keys(info).length === 0) onFailure?.()
  return info
}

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
  return candidates.find(({ code, occursIn }) =>
    isAuto(format) ? occursIn(text) : code === format,
  )
}

function readBareMoves(text: string): PlainMoveNode | null {
  const tree = readMainLine(readPgnPieces(text), 'Chinese')
  if (tree.next.length > 0) return tree
  const position = findPosition(text)
  return position === null ? null : stepListToNode(position, [], [tree.comment])
}

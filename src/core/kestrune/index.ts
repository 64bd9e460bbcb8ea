/**
 * The record library. It reads games from texts and files, plays their moves and writes them again. A game is a tree
 * of plain objects: each node holds a move, and `next` lists the moves that were played or tried after it.
 *
 * From a text to a tree and back:
 *
 *     import { nodeToData_DhtmlXQ } from '@/core/kestrune/text/dhtmlXq'
 *     import { dataToNode } from '@/core/kestrune/text/recordText'
 *
 *     const game = dataToNode('1. 炮二平五 马8进7 2. 马二进三')
 *     if (!game) throw new Error('This text holds no game')
 *     console.log(game.next[0].move) // h2e2
 *     game.next[0].comment = 'The central cannon'
 *     const text = nodeToData_DhtmlXQ(game, { red: 'Li', black: 'Wang' })
 *     console.log(dataToNode(text)?.next[0].comment) // The central cannon
 */

import { shortFen } from '@/core/board/position'
import { dataText, fieldNameToCamel, info, showText } from './info'
import { chessList, timestamp, toString as banner, version } from './library'
import {
  cca,
  checkNonPrintable,
  dateFormat,
  degToRotateCSS,
  fcc,
  guid,
  isNumber,
  join,
  limit,
  rand,
  replaceNbsp,
  stripTags,
  strpad,
  subhex,
  trim,
} from './values'
import {
  advisorDelta,
  b2i,
  b2s,
  castle,
  castleB,
  castleR,
  i2b,
  i2s,
  kingDelta,
  knightCheckDelta,
  knightDelta,
  s2b,
  s2i,
  turn,
} from './position/geometry'
import { flipMove, invertFen, roundFen, roundMove, turnFen, turnMove } from './position/mirror'
import {
  arrayToFen,
  blankFen,
  countPieceLength,
  defaultFen,
  f2n,
  fenChangePlayer,
  fenIsB,
  fenIsR,
  fenMovePiece,
  fenToArray,
  fenToSituation,
  n2f,
  situation,
  situationToFen,
} from './position/position'
import {
  ZobristBlack,
  ZobristKey,
  ZobristPiece,
  ZobristRed,
  ZobristTable,
} from './position/zobrist'
import { checkFen } from './rules/checkFen'
import { findKill } from './rules/findKill'
import { repeatLongKillMove, repeatLongThreatMove } from './rules/repetition'
import {
  checkKill,
  checkThreat,
  hasKillMove,
  hasLegalMove,
  killMove,
  legalList,
  legalMoveList,
} from './rules/rules'
import { Chinese2Node, Node2Chinese } from './notation/chineseNotation'
import { compareFen } from './notation/compareFen'
import { textBoard } from './notation/diagram'
import { eccoDir, ECCOIndex2Name, WXF2ECCO, WXF2ECCOIndex } from './notation/ecco'
import { ICCS2Node, ICCS2Node_NoFen, Node2ICCS, Node2ICCS_NoFen } from './notation/iccs'
import {
  nodeList2moveList,
  nodeToNodeList,
  stepList2nodeList,
  stepListToNode,
} from './notation/moveLists'
import { defaultOptions } from './notation/notation'
import { RegExp as patterns } from './notation/patterns'
import { Node2WXF, turnWXF, WXF2Node } from './notation/wxf'
import {
  dataToInfo_DHJHtmlXQ,
  dataToNode_DHJHtmlXQ,
  nodeToData_DHJHtmlXQ,
  turn_DHJHtmlXQ,
} from './text/dhjHtmlXq'
import {
  dataToInfo_DhtmlXQ,
  dataToNode_DhtmlXQ,
  nodeToData_DhtmlXQ,
  turn_DhtmlXQ,
} from './text/dhtmlXq'
import { dataToInfo_PFC, dataToNode_PFC, nodeToData_PFC, turn_PFC } from './text/pfc'
import { dataToInfo_PGN, dataToNode_PGN, moveListToData_PGN } from './text/pgn'
import { moveListToText } from './text/plainText'
import { dataToInfo_PlayOK, dataToNode_PlayOK } from './text/playOk'
import { dataToNode_QQNew, moveListToData_QQ } from './text/qq'
import { dataToInfo, dataToNode, isDataHasBook } from './text/recordText'
import { dataToNode_ShiJia } from './text/shiJia'
import { binaryToBook_CBL } from './binary/cbl'
import {
  binaryToInfo_CBR,
  binaryToNode_CBR,
  nodeToBinary_CBR,
  readStr_CBR,
  writeStr_CBR,
} from './binary/cbr'
import { binaryToNode_CCM } from './binary/ccm'
import { detectUTF8, GBK2UTF8, gbkCharset, iconv2GBK, iconv2UTF8, UTF8 } from './binary/gbk'
import { binaryToInfo, binaryToNode } from './binary/recordBinary'
import {
  binaryToInfo_XQF,
  binaryToNode_XQF,
  nodeToBinary_XQF,
  XQF_Header,
  XQF_Key,
} from './binary/xqf'

/**
 * The whole library as one object, for scripts and for other programs that use it. The application itself imports
 * the modules. No member uses `this`, so each can be passed on alone.
 */
export const Kestrune = {
  chessList,
  timestamp,
  toString: banner,
  version,

  advisorDelta,
  b2i,
  b2s,
  castle,
  castleB,
  castleR,
  i2b,
  i2s,
  kingDelta,
  knightCheckDelta,
  knightDelta,
  s2b,
  s2i,
  turn,

  arrayToFen,
  blankFen,
  countPieceLength,
  defaultFen,
  f2n,
  fenChangePlayer,
  fenIsB,
  fenIsR,
  fenMovePiece,
  fenToArray,
  fenToSituation,
  n2f,
  shortFen,
  situation,
  situationToFen,
  flipMove,
  invertFen,
  roundFen,
  roundMove,
  turnFen,
  turnMove,

  textBoard,
  defaultOptions,

  info,
  showText,
  dataText,
  fieldNameToCamel,

  cca,
  checkNonPrintable,
  dateFormat,
  degToRotateCSS,
  fcc,
  guid,
  isNumber,
  join,
  limit,
  rand,
  replaceNbsp,
  stripTags,
  strpad,
  subhex,
  trim,

  RegExp: patterns,
  checkThreat,
  hasLegalMove,
  legalList,
  legalMoveList,
  checkFen,
  checkKill,
  hasKillMove,
  killMove,
  repeatLongKillMove,
  repeatLongThreatMove,
  findKill,
  ZobristBlack,
  ZobristKey,
  ZobristPiece,
  ZobristRed,
  ZobristTable,

  ICCS2Node,
  ICCS2Node_NoFen,
  Node2ICCS,
  Node2ICCS_NoFen,
  Node2WXF,
  WXF2Node,
  turnWXF,
  Chinese2Node,
  Node2Chinese,
  nodeList2moveList,
  nodeToNodeList,
  stepList2nodeList,
  compareFen,

  dataToInfo_DhtmlXQ,
  dataToNode_DhtmlXQ,
  nodeToData_DhtmlXQ,
  turn_DhtmlXQ,
  dataToInfo_DHJHtmlXQ,
  dataToNode_DHJHtmlXQ,
  nodeToData_DHJHtmlXQ,
  turn_DHJHtmlXQ,
  dataToInfo_PGN,
  dataToNode_PGN,
  moveListToData_PGN,
  dataToInfo_PlayOK,
  dataToNode_PlayOK,
  dataToNode_ShiJia,
  dataToNode_QQNew,
  moveListToData_QQ,
  dataToInfo_PFC,
  dataToNode_PFC,
  nodeToData_PFC,
  turn_PFC,
  moveListToText,
  dataToInfo,
  dataToNode,
  isDataHasBook,
  stepListToNode,

  ECCOIndex2Name,
  WXF2ECCO,
  WXF2ECCOIndex,
  eccoDir,

  GBK2UTF8,
  UTF8,
  detectUTF8,
  iconv2GBK,
  iconv2UTF8,
  get GBK2UTF8Charset() {
    return gbkCharset().GBK2UTF8Charset
  },
  get UTF82GBKCharset() {
    return gbkCharset().UTF82GBKCharset
  },

  XQF_Header,
  XQF_Key,
  binaryToInfo_XQF,
  binaryToNode_XQF,
  nodeToBinary_XQF,
  binaryToInfo_CBR,
  binaryToNode_CBR,
  nodeToBinary_CBR,
  readStr_CBR,
  writeStr_CBR,
  binaryToNode_CCM,
  binaryToBook_CBL,
  binaryToInfo,
  binaryToNode,
}

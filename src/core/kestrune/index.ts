import * as cbl from './cbl'
import * as cbr from './cbr'
import * as ccm from './ccm'
import * as chineseNotation from './chineseNotation'
import * as checkFen from './checkFen'
import * as compareFen from './compareFen'
import * as dhjHtmlXq from './dhjHtmlXq'
import * as dhtmlXq from './dhtmlXq'
import * as diagram from './diagram'
import * as ecco from './ecco'
import * as findKill from './findKill'
import * as gbk from './gbk'
import { gbkCharset } from './gbkCharset'
import * as geometry from './geometry'
import * as iccs from './iccs'
import { dataText, fieldNameToCamel, info, showText } from './info'
import * as library from './library'
import * as mates from './mates'
import * as mirror from './mirror'
import * as moveLists from './moveLists'
import * as notationOptions from './notationOptions'
import * as patterns from './patterns'
import * as pfc from './pfc'
import * as pgn from './pgn'
import * as plainText from './plainText'
import * as playOk from './playOk'
import * as position from './position'
import * as qq from './qq'
import * as recordBinary from './recordBinary'
import * as recordText from './recordText'
import * as repetition from './repetition'
import * as rules from './rules'
import * as shiJia from './shiJia'
import { stepListToNode } from './stepListToNode'
import * as values from './values'
import * as wxf from './wxf'
import * as xqf from './xqf'
import * as zobrist from './zobrist'

/**
 * The record and notation library as one object. Each topic is a module whose exports are members,
 * written without `this`, so that callers may pass any of them around on its own. A new record
 * format is a new module and one more line here; what only serves the members stands in modules
 * that aren't joined. Code that needs a single topic imports its module.
 */
export const Kestrune = {
  ...library,
  ...geometry,
  ...position,
  ...mirror,
  ...diagram,
  ...notationOptions,
  info,
  showText,
  dataText,
  fieldNameToCamel,
  ...values,
  ...patterns,
  ...rules,
  ...checkFen,
  ...mates,
  ...repetition,
  ...findKill,
  ...zobrist,
  ...iccs,
  ...wxf,
  ...chineseNotation,
  ...moveLists,
  ...compareFen,
  ...dhtmlXq,
  ...dhjHtmlXq,
  ...pgn,
  ...playOk,
  ...shiJia,
  ...qq,
  ...pfc,
  ...plainText,
  ...recordText,
  stepListToNode,
  ...ecco,
  ...gbk,
  get GBK2UTF8Charset() {
    return gbkCharset().GBK2UTF8Charset
  },
  get UTF82GBKCharset() {
    return gbkCharset().UTF82GBKCharset
  },
  ...xqf,
  ...cbr,
  ...ccm,
  ...cbl,
  ...recordBinary,
}

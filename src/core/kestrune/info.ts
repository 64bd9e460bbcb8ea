import { stripTags } from './values'

/** The information fields of a game record, in the order in which writers and key filters walk them. */
export const kestruneInfoKeys = [
  'title',
  'event',
  'red',
  'redteam',
  'redname',
  'redeng',
  'redlevel',
  'redrating',
  'redtime',
  'black',
  'blackteam',
  'blackname',
  'blackeng',
  'blacklevel',
  'blackrating',
  'blacktime',
  'ecco',
  'open',
  'variation',
  'result',
  'remark',
  'author',
  'group',
  'date',
  'place',
  'round',
  'table',
  'judge',
  'record',
] as const

export type KestruneInfoKey = (typeof kestruneInfoKeys)[number]

/** What a record says about its game. `timerule` comes from XQF files only. */
export type KestruneInfo = Partial<Record<KestruneInfoKey | 'timerule', string>>

const labels: Readonly<Record<KestruneInfoKey, string>> = {
  title: '棋局标题',
  event: '赛事名称',
  red: '红方名称',
  redteam: '红方团体',
  redname: '红方姓名',
  redeng: '红方英文名',
  redlevel: '红方等级',
  redrating: '红方等级分',
  redtime: '红方用时',
  black: '黑方名称',
  blackteam: '黑方团体',
  blackname: '黑方姓名',
  blackeng: '黑方英文名',
  blacklevel: '黑方等级',
  blackrating: '黑方等级分',
  blacktime: '黑方用时',
  ecco: '开局编号',
  open: '布局类型',
  variation: '变例类型',
  result: '对局结果',
  remark: '评注人员',
  author: '棋谱作者',
  group: '赛事组别',
  date: '比赛日期',
  place: '比赛地点',
  round: '比赛轮次',
  table: '比赛台次',
  judge: '执台裁判',
  record: '棋谱记录员',
}

type FieldNames = Readonly<Partial<Record<string, string>>>

const pgnNames: FieldNames = { place: 'Site', open: 'Opening', ecco: 'ECCO' }
const pfcNames: FieldNames = { date: 'create-time' }

/** Tags that don't have the name of their key. Reader and writer use the same table. */
export const dhtmlXqNames: Readonly<Partial<Record<string, string>>> = {}

/** DHJHtmlXQ numbers its fields; other information has no place in it. */
export const dhjHtmlXqFields: Readonly<Partial<Record<KestruneInfoKey, number>>> = {
  title: 10,
  event: 11,
  date: 13,
  place: 14,
  round: 15,
  table: 16,
  red: 17,
  redname: 18,
  redlevel: 19,
  redrating: 20,
  black: 21,
  blackname: 22,
  blacklevel: 23,
  blackrating: 24,
  result: 28,
  redtime: 29,
  blacktime: 30,
  open: 36,
  variation: 37,
  remark: 40,
  author: 41,
  record: 42,
}

/** The information fields with their captions, and their names in the formats that rename them. */
export const info = {
  name: labels,
  pgn: pgnNames,
  pfc: pfcNames,
  DhtmlXQ: dhtmlXqNames,
  DHJHtmlXQ: dhjHtmlXqFields,
}

const resultWords = new Map([
  ['1-0', '红胜'],
  ['0-1', '黑胜'],
  ['1/2-1/2', '和棋'],
])

/** As records and people write them, in the languages of the application. */
const resultSpellings: Readonly<Record<string, readonly string[]>> = {
  '1-0': ['红胜', '红先胜', '黑负', '紅勝', '紅先勝', '黑負', 'red wins', 'đỏ thắng'],
  '0-1': ['黑胜', '红负', '红先负', '黑勝', '紅負', '紅先負', 'black wins', 'đen thắng'],
  '1/2-1/2': ['1/2', '和棋', '和', '红和', '红先和', '紅和', '紅先和', 'draw', 'hòa', 'hoà'],
}

const resultCodes = new Map(
  Object.entries(resultSpellings).flatMap(([code, words]) =>
    [code, ...words].map((word): [string, string] => [word, code]),
  ),
)

/** A field's value as people read it: a result in words, everything else as it is. */
export function showText(value: string, field: string): string {
  return field === 'result' ? (resultWords.get(value) ?? value) : value
}

/** A field's value as records keep it: a result as its code, "*" when it says nothing. */
export function dataText(value: string, field: string): string {
  if (field !== 'result') return value
  return resultCodes.get(value.normalize().toLowerCase()) ?? '*'
}

/** The tag name of a field: redrating gives RedRating. */
export function fieldNameToCamel(name = ''): string {
  if (name === '') throw new Error('An information field needs a name')
  const side = ['red', 'black'].find((word) => name.startsWith(word) && name.length > word.length)
  return side ? capitalise(side) + capitalise(name.slice(side.length)) : capitalise(name)
}

function capitalise(word: string): string {
  return word.charAt(0).toUpperCase() + word.slice(1)
}

/** Gathers the fields that a source has a value for, without markup. */
export function collectInfo(valueOf: (key: KestruneInfoKey) => string | undefined): KestruneInfo {
  const found: KestruneInfo = {}
  for (const key of kestruneInfoKeys) {
    const value = stripTags(valueOf(key) ?? '')
    if (value) found[key] = value
  }
  return found
}

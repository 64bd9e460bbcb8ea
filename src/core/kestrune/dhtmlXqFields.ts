import type { KestruneInfoKey } from './info'

/** The tag of an information key where it has another name; the table serves reader and writer. */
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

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

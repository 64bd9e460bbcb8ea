import { dataText, type KestruneInfo, kestruneInfoKeys, showText } from '@/core/kestrune/info'
import type { GameRecord } from './gameRecord'
import { trimText } from './jsonValue'

type Described = Pick<GameRecord, 'title' | 'red_player' | 'black_player' | 'result' | 'meta'>

const ownFields: ReadonlySet<string> = new Set(['title', 'red', 'black', 'result'])

/** The information fields that a library record has no field of its own for. */
const metaKeys = kestruneInfoKeys.filter((key) => !ownFields.has(key))

/** What a library record says about its game, in the form that the writers of files take. */
export function recordToInfo(record: Partial<Described>): KestruneInfo {
  const info: KestruneInfo = {}
  const set = (key: keyof KestruneInfo, value: unknown) => {
    const text = trimText(value)
    if (text) info[key] = text
  }
  for (const key of kestruneInfoKeys) set(key, record.meta?.[key])
  set('title', record.title)
  set('red', record.red_player)
  set('black', record.black_player)
  const result = dataText(trimText(record.result), 'result')
  if (result !== '*') info.result = result
  return info
}

/** What a library record takes over from a file; null when the file says nothing about its game. */
export function infoToRecord(info: KestruneInfo, sourceFile = ''): Described | null {
  const meta: GameRecord['meta'] = {}
  for (const key of metaKeys) {
    const text = trimText(info[key])
    if (text) meta[key] = text
  }
  const [red, black] = [trimText(info.red), trimText(info.black)]
  const result = dataText(trimText(info.result), 'result')
  const fields = {
    title: trimText(info.title),
    red_player: red || trimText(info.redname),
    black_player: black || trimText(info.blackname),
    result: result === '*' ? '' : showText(result, 'result'),
  }
  if (!red) delete meta.redname
  if (!black) delete meta.blackname

  const saysSomething = Object.keys(meta).length > 0 || Object.values(fields).some(Boolean)
  if (!saysSomething) return null
  const source = trimText(sourceFile)
  return { ...fields, meta: source ? { ...meta, source_file: source } : meta }
}

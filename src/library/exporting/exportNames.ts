import type { GameRecord } from '@/core/records/gameRecord'

export const MAX_EXPORT_NAME_LENGTH = 80

/** How a file is called when its game has no title. */
export interface TitleTexts {
  untitled: string
  versus: (red: string, black: string) => string
}

/** A text as a name that every file system takes; "" when nothing of it is left. */
export function sanitizeFileName(
  value: string | null | undefined,
  maxLength = MAX_EXPORT_NAME_LENGTH,
): string {
  const line = (value ?? '')
    .replace(/[\t\n\r\f\v]+/g, ' ')
    .replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')
    .replace(/\s+/g, ' ')
    .trim()
  // The cut may leave a dot or a blank at the end, which some systems drop by themselves.
  const name = Array.from(line)
    .slice(0, maxLength)
    .join('')
    .replace(/[. ]+$/, '')
  if (/^_*$/.test(name)) return ''
  const isDevice = /^(?:con|prn|aux|nul|(?:com|lpt)\d)(?:\.|$)/i.test(name)
  return isDevice ? `${name}_` : name
}

export function exportTitle(
  { title, red_player, black_player }: Pick<GameRecord, 'title' | 'red_player' | 'black_player'>,
  { untitled, versus }: TitleTexts,
): string {
  const [red, black] = [red_player, black_player].map((player) => player?.trim())
  const players = red && black ? versus(red, black) : ''
  return (
    sanitizeFileName(title) || sanitizeFileName(players) || sanitizeFileName(untitled) || 'untitled'
  )
}

/** Numbers of one length keep the games in their order. */
export function numberedFileName(
  index: number,
  count: number,
  name: string,
  extension: string,
): string {
  const digits = String(Math.max(1, count)).length
  return `${String(index + 1).padStart(digits, '0')} ${name}.${extension}`
}

/** The name, or with a number the first one that isn't in use. Letter case makes no difference. */
export function uniqueFileName(name: string, used: Set<string>): string {
  const dot = name.lastIndexOf('.')
  const end = dot > 0 ? dot : name.length
  let unique = name
  for (let number = 2; used.has(unique.toLowerCase()); number += 1) {
    unique = `${name.slice(0, end)} (${number})${name.slice(end)}`
  }
  used.add(unique.toLowerCase())
  return unique
}

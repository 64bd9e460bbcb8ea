import { textFinder } from './textFinder'

/** A stretch of a PGN text; the texts of all pieces make up the whole. */
export type PgnPiece =
  | { kind: 'moves'; text: string }
  | { kind: 'comment'; text: string; comment: string }
  | { kind: 'tag'; text: string; name: string; value: string }
  /** In brackets, but no tag: a remark that is left out. */
  | { kind: 'remark'; text: string }

/** A game has each of these tags once. Some programs write them all in lower case. */
const HEADING_TAGS: ReadonlySet<string> = new Set(['game', 'event', 'fen'])
/** These as well, if they quote a name: "[Red 0:05]" and "[Black resigns]" are remarks. */
const PLAYER_TAGS: ReadonlySet<string> = new Set(['red', 'white', 'black'])

/** The pieces of the first game in the text. */
export function readPgnPieces(text: string): PgnPiece[] {
  const [first = []] = splitPgnGames(text)
  return first
}

/** The pieces of each game. Tags that repeat one from in front of the moves begin another. */
export function* splitPgnGames(text: string): Generator<PgnPiece[], void> {
  const game: PgnPiece[] = []
  let headings = new Set<string>()
  /** Those behind the last moves, and where these end. */
  let latest = new Set<string>()
  let movesEnd = 0
  for (const piece of splitPgn(text)) {
    const heading = headingOf(piece)
    if (headings.has(heading)) {
      yield game.splice(0, movesEnd)
      headings = new Set()
    }
    game.push(piece)
    if (piece.kind === 'tag') {
      if (heading) latest.add(heading)
    } else if (endsHeader(piece, latest)) {
      headings = new Set([...headings, ...latest])
      latest = new Set()
      movesEnd = game.length
    }
  }
  yield game
}

/** "" for what may stand in a game more than once. */
function headingOf(piece: PgnPiece): string {
  if (piece.kind !== 'tag') return ''
  const name = piece.name.toLowerCase()
  return HEADING_TAGS.has(name) || (PLAYER_TAGS.has(name) && isQuoted(piece)) ? name : ''
}

const isQuoted = ({ text }: PgnPiece) => /["']\s*\]$/.test(text)

/** A composed position may have no moves: there the empty line ends it. */
function endsHeader({ text }: PgnPiece, headings: ReadonlySet<string>): boolean {
  return text.trim() !== '' || (headings.has('fen') && /\n\s*\n/.test(text))
}

/** The tags by name in lower case; a later one replaces an earlier of the same name, but no remark does. */
export function readTags(pieces: readonly PgnPiece[]): Map<string, string> {
  const tags = new Map<string, string>()
  for (const piece of pieces) {
    if (piece.kind !== 'tag') continue
    const name = piece.name.toLowerCase()
    if (isQuoted(piece) || !tags.has(name)) tags.set(name, piece.value)
  }
  return tags
}

/** One pass for both: brackets in a comment are no tags, and braces in a tag no comments. */
function* splitPgn(text: string): Generator<PgnPiece, void> {
  const findOpening = textFinder(text, /[[{]/g)
  const readComment = commentReader(text)
  const readBrackets = bracketReader(text)
  let at = 0
  for (let opening = findOpening(at); opening; opening = findOpening(at)) {
    if (opening.index > at) yield { kind: 'moves', text: text.slice(at, opening.index) }
    const piece = opening[0] === '{' ? readComment(opening.index) : readBrackets(opening.index)
    yield piece
    at = opening.index + piece.text.length
  }
  yield { kind: 'moves', text: text.slice(at) }
}

/**
 * A comment ends where its braces are even, or else at the next closing one. That may belong to another
 * game: where tags stand in between, the opening one is a slip.
 */
function commentReader(text: string): (start: number) => PgnPiece {
  const ends = matchPairs(text, '{', '}')
  const findClosing = textFinder(text, /\}/g)
  const findTagLine = textFinder(text, /\n[^\S\n]*\[[^\s"'[\]]+\s*["']/g)
  const findOwnEnd = (start: number) => {
    const end = findClosing(start)?.index ?? Infinity
    return end < (findTagLine(start)?.index ?? Infinity) ? end : undefined
  }
  return (start) => {
    const end = ends.get(start) ?? findOwnEnd(start)
    if (end === undefined) return { kind: 'remark', text: '{' }
    return {
      kind: 'comment',
      text: text.slice(start, end + 1),
      comment: text.slice(start + 1, end),
    }
  }
}

/** Where each opening character finds its partner. */
export function matchPairs(text: string, opening: string, closing: string): Map<number, number> {
  const ends = new Map<number, number>()
  const open: number[] = []
  for (const { 0: character, index } of text.matchAll(new RegExp(`[${opening}${closing}]`, 'g'))) {
    if (character === opening) {
      open.push(index)
      continue
    }
    const start = open.pop()
    if (start !== undefined) ends.set(start, index)
  }
  return ends
}

/** A quoted value may hold brackets; any other one ends at the first, on its own line. */
function bracketReader(text: string): (start: number) => PgnPiece {
  const quotedStart = /\[\s*([^\s"'[\]]+)\s*["']/y
  // Blanks and content don't overlap, or a line that never ends its bracket would take for ever.
  const plain = /\[\s*(?=\S)([^[\]\n]*)\]/y
  const findQuotedEnd = textFinder(text, /["']\s*\]/g)
  const findNextLineTag = textFinder(text, /\n[^\S\n]*\[/g)
  return (start) => {
    quotedStart.lastIndex = start
    const opening = quotedStart.exec(text)
    if (opening) {
      const valueStart = quotedStart.lastIndex
      const closing = findQuotedEnd(valueStart)
      if (closing && closing.index < (findNextLineTag(start)?.index ?? Infinity)) {
        return {
          kind: 'tag',
          text: text.slice(start, closing.index + closing[0].length),
          name: opening[1],
          value: text.slice(valueStart, closing.index),
        }
      }
    }
    plain.lastIndex = start
    const [whole = '[', content = ''] = plain.exec(text) ?? []
    const [name] = content.split(/\s/, 1)
    const value = content.slice(name.length).trim()
    if (value === '') return { kind: 'remark', text: whole }
    return { kind: 'tag', text: whole, name, value: value.replace(/^["']|["']$/g, '') }
  }
}

/** What the engine says about a command that it refused. */
export interface EngineErrorRecord {
  /** The failed command, or the beginning of it. */
  command: string
  /** Absent where only the reason's text is known; null for a reason that nobody knows. */
  code?: string | null
  fields?: Record<string, string>
  reason: string
  reasonClass?: string
}

export interface EngineError {
  code: string | null
  fields: Record<string, string>
}

/**
 * Command and code hold no blanks. The third group takes the run of lower-case name=value pairs
 * with the blank before each, and the message runs to the end of the line, so it may hold blanks
 * and "=".
 */
const ERROR_LINE = /^info string ERROR command=(\S+) code=(\S+)((?: [a-z_]+=\S+)*) message=(.*)$/
/**
 * Not tied to the start of the line, so text may precede it. The command stands between backticks
 * and can't hold one itself.
 */
const CRITICAL_LINE = /CRITICAL ERROR: Command `([^`]*)` failed\. Reason: (.*)$/
/**
 * Decides by the wording alone for records without a code, such as those kept with just a command
 * and a reason.
 */
const POSITION_REFUSAL = /^(invalid fen\.|unsupported position\.|illegal move:)/i

interface Reason {
  pattern: RegExp
  code: string
  fields?: (found: string[]) => Record<string, string>
}

/**
 * The engine's WHITE is red here. The patterns that feed this let through only WHITE and BLACK, so
 * the rest is black.
 */
const sideOf = (word: string) => (word === 'WHITE' ? 'red' : 'black')

/** The first that matches decides. */
const REASONS: readonly Reason[] = [
  { pattern: /^Invalid FEN\. More than 32 pieces/, code: 'too_many_pieces' },
  { pattern: /^Invalid FEN\./, code: 'invalid_fen' },
  {
    pattern: /^Unsupported position\. (WHITE|BLACK) has more than (\d+) (\w+)s\.$/,
    code: 'piece_count',
    // The pattern leaves the plural "s" outside its group: "WHITE has more than 5 pawns." gives
    // side "red", piece "pawn" and limit "5", which stays a string.
    fields: ([side, limit, piece]) => ({ side: sideOf(side), piece, limit }),
  },
  {
    pattern: /^Unsupported position\. (WHITE|BLACK) (\w+)\(s\) on invalid positions\.$/,
    code: 'piece_off_square',
    fields: ([side, piece]) => ({ side: sideOf(side), piece }),
  },
  { pattern: /^Unsupported position\. Incorrect number of kings/, code: 'king_count' },
  { pattern: /^Unsupported position\. King can be captured/, code: 'king_capturable' },
  { pattern: /^Unsupported position\. Rule60 counter/, code: 'rule60_out_of_range' },
  { pattern: /^Unsupported position\. Game ply/, code: 'game_ply_out_of_range' },
  { pattern: /^Illegal move: (\S+)/, code: 'illegal_move', fields: ([move]) => ({ move }) },
  {
    pattern: /^Invalid argument for '([^']*)'/,
    code: 'invalid_go_argument',
    fields: ([arg]) => ({ arg }),
  },
]

export function parseEngineError(reason = ''): EngineError {
  // The order of the list matters: "Invalid FEN. More than 32 pieces" fits the general FEN pattern
  // too and gets its own code only because that entry stands first.
  for (const { pattern, code, fields } of REASONS) {
    const match = pattern.exec(reason)
    if (match) return { code, fields: fields?.(match.slice(1)) ?? {} }
  }
  return { code: null, fields: {} }
}

export function parseEngineErrorLine(line: string): EngineErrorRecord | null {
  const match = ERROR_LINE.exec(line)
  if (!match) return null
  const [, command, code, groups, message] = match
  // The run of pairs begins with a blank, so splitting it yields an empty first part, which the
  // filter drops; without pairs the fields are {}. Each pair is cut at its first "=", so a later
  // one stays in the value.
  const fields = groups
    .split(' ')
    .filter(Boolean)
    .map((group) => [group.slice(0, group.indexOf('=')), group.slice(group.indexOf('=') + 1)])
  return { command, code, fields: Object.fromEntries(fields), reason: message.trim() }
}

export function parseCriticalErrorLine(line: string): EngineErrorRecord | null {
  const match = CRITICAL_LINE.exec(line)
  if (!match) return null
  const reason = match[2].trim()
  // This line carries no code of its own, so it is worked out from the reason. An unknown reason
  // leaves code null and fields {}.
  return { command: match[1], reason, ...parseEngineError(reason) }
}

/** Whether the engine refused a position, and not another command or a position for lack of memory. */
export function isPositionRejection(record: EngineErrorRecord | null | undefined): boolean {
  // The blank or the end after the word keeps out commands that merely begin with the same
  // letters.
  if (!record || !/^position(\s|$)/.test(record.command)) return false
  // An empty fields object counts as present, so a known code is enough. With code null the
  // wording decides, and "std::bad_alloc" fails both.
  return Boolean(record.code && record.fields) || POSITION_REFUSAL.test(record.reason)
}

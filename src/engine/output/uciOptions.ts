/**
 * Reads the options that the engine declares and writes the commands that set them. A declaration
 * is first sorted into sections word by word, then joined again and its default turned into the
 * type that the option calls for. The declared list then serves to look up a name, whatever its
 * case, and to drop settings that the engine doesn't have. Values may be empty in several ways,
 * and a command for such a value names the option alone.
 */
export type OptionValue = string | number | boolean | null | undefined

/** An option as the engine declares it at its start. */
export interface UciOptionDecl {
  name: string
  type: string
  default: string | number | boolean | null
  min?: number
  max?: number
  /** What a choice is made from. */
  vars?: string[]
}

const SECTIONS = ['name', 'type', 'default', 'min', 'max', 'var'] as const
type Section = (typeof SECTIONS)[number]

function isSection(word: string): word is Section {
  return SECTIONS.some((section) => section === word)
}

interface OptionWords {
  name: string[]
  type: string[]
  /**
   * Null when the line has no "default" at all; an empty list when nothing follows the word, which
   * later reads as an empty text.
   */
  default: string[] | null
  min?: number
  max?: number
  /**
   * One list of words for each "var", as a choice may consist of several words.
   */
  vars: string[][]
}

export function parseUciOption(line: string): UciOptionDecl | null {
  const [first, ...rest] = line.trim().split(/\s+/)
  if (first !== 'option') return null

  const words = sortWords(rest)
  const [type] = words.type
  // A declaration without a name or a type is unusable: "option name Nothing" gives null.
  if (words.name.length === 0 || !type) return null

  const text = words.default?.join(' ') ?? null
  return {
    name: words.name.join(' '),
    type,
    default: readDefault(type, text),
    ...(words.min !== undefined && { min: words.min }),
    ...(words.max !== undefined && { max: words.max }),
    ...(words.vars.length > 0 && { vars: words.vars.map((entry) => entry.join(' ')) }),
  }
}

function sortWords(line: string[]): OptionWords {
  const words: OptionWords = { name: [], type: [], default: null, vars: [] }
  let section: Section | null = null
  for (const word of line) {
    // A name may hold the words that start the other sections.
    if (isSection(word) && (section !== 'name' || word === 'type')) {
      section = word
      // From here on the words of the default have a list to go to.
      if (word === 'default') words.default = []
      if (word === 'var') words.vars.push([])
    } else if (section === 'min' || section === 'max') {
      const number = Number.parseInt(word, 10)
      // A limit that isn't a number is left out instead of being kept as NaN.
      if (Number.isFinite(number)) words[section] = number
    } else if (section === 'var') {
      // The words go to the choice begun last: "var Sky Rule" ends as ["Sky", "Rule"] and is
      // joined later.
      words.vars.at(-1)?.push(word)
    } else if (section) {
      words[section]?.push(word)
    }
  }
  return words
}

function readDefault(type: string, text: string | null): UciOptionDecl['default'] {
  if (text === null || type === 'button') return null
  if (type === 'check') return text.toLowerCase() === 'true'
  // What is neither a button, a check nor a spin keeps its text, with "<empty>" standing for an
  // empty string.
  if (type !== 'spin') return text === '<empty>' ? '' : text
  const number = Number.parseInt(text, 10)
  return Number.isFinite(number) ? number : null
}

export function findDeclaredOption(
  declared: readonly UciOptionDecl[],
  name: string,
): UciOptionDecl | null {
  const wanted = name.toLowerCase()
  // The first match wins if two names differ only in case.
  return declared.find((option) => option.name.toLowerCase() === wanted) ?? null
}

/** Leaves the options that the engine has. Before it declared any, all count. */
export function filterDeclaredOptions(
  options: Readonly<Record<string, OptionValue>>,
  declared: readonly UciOptionDecl[],
): Readonly<Record<string, OptionValue>> {
  // An empty list means that nothing is known yet, so filtering by it would drop every option.
  if (declared.length === 0) return options
  return Object.fromEntries(
    Object.entries(options).filter(([name]) => findDeclaredOption(declared, name)),
  )
}

export function optionCommandText(name: string, value?: OptionValue): string {
  // Compares with the empty values one by one, because 0 and false are real values: false for
  // Ponder gives "setoption name Ponder value false". A button such as Clear Hash is sent without
  // a value.
  const hasValue = value !== undefined && value !== null && value !== ''
  return hasValue ? `setoption name ${name} value ${value}` : `setoption name ${name}`
}

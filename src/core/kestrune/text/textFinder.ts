/**
 * Finds the next match at or behind a place. The places asked for must rise: then a text is read
 * once, however often and however fruitlessly it is asked. The pattern needs the flag "g".
 */
export function textFinder(
  text: string,
  pattern: RegExp,
): (from: number) => RegExpExecArray | null {
  let match: RegExpExecArray | null = null
  let askedFrom = -1
  return (from) => {
    if (askedFrom < 0 || (match && match.index < from)) {
      pattern.lastIndex = from
      match = pattern.exec(text)
      askedFrom = from
    }
    return match
  }
}

const results = ['*', '1-0', '0-1', '1/2-1/2']

/** The result of a game from the number under which XQF and CBR keep it. */
export function readResult(code: number): string {
  return results[code] ?? '*'
}

export function resultCode(result = '*'): number {
  return Math.max(0, results.indexOf(result))
}

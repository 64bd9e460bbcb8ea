/** How browsers, the runtime of the builds and the engine say that memory ran out. */
const PATTERNS = [
  /out of bounds memory access/i,
  /memory access out of bounds/i,
  /out of memory/i,
  /Aborted\(OOM\)/i,
  /cannot enlarge memory/i,
  /failed to (allocate|grow) memory/i,
  /Array buffer allocation failed/i,
  /WebAssembly\.Memory\(\): could not allocate memory/i,
  /Failed to allocate \d+ bytes/i,
  /Failed to allocate \d+\s*MB for transposition table/i,
]

export function isOomText(text: string | null | undefined): boolean {
  return PATTERNS.some((pattern) => pattern.test(text ?? ''))
}

export function findOomLine(text: string | null | undefined): string | null {
  return text?.split('\n').find(isOomText)?.trim() ?? null
}

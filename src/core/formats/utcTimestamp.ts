/** The present as books write it: 2026-09-08 17:30:00. */
export function utcTimestamp(): string {
  return new Date().toISOString().slice(0, 19).replace('T', ' ')
}

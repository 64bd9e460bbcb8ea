import type { ServerRecordPatch } from '@/core/records/gameRecord'
import { platform } from '../platform'

/** A little less than browsers allow all requests together that outlive their page. */
export const LARGEST_PARTING_SAVE = 60 * 1024

/** Changes a record while the page goes away. Nobody is left to hear the answer. */
export function updateWhileLeaving(patch: ServerRecordPatch, accessToken: string): void {
  const send = platform.httpTransport ?? fetch
  const sent = send(`${platform.API_BASE}/game-records/update`, {
    method: 'POST',
    keepalive: true,
    headers: { 'Content-Type': 'application/json', Authorization: `Bearer ${accessToken}` },
    body: JSON.stringify(patch),
  })
  sent.catch(() => {})
}

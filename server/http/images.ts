import type { Context } from 'hono'
import { Refusal } from './reply'

export interface Image {
  type: string
  bytes: Uint8Array
}

export async function readForm(c: Context): Promise<FormData> {
  try {
    return await c.req.formData()
  } catch {
    throw new Refusal()
  }
}

/** An uploaded picture; nothing when the field holds something else, or too much of it. */
export async function readImage(
  field: FormDataEntryValue | null,
  largest: number,
): Promise<Image | undefined> {
  if (field === null || typeof field === 'string' || field.size > largest) return undefined
  const bytes = new Uint8Array(await field.arrayBuffer())
  const type = imageType(bytes)
  return type ? { type, bytes } : undefined
}

/** What the first bytes tell, whatever the sender calls the file. */
function imageType(bytes: Uint8Array): string | undefined {
  const head = Buffer.from(bytes.subarray(0, 12)).toString('latin1')
  if (head.startsWith('\xff\xd8\xff')) return 'image/jpeg'
  if (head.startsWith('\x89PNG\r\n\x1a\n')) return 'image/png'
  if (head.startsWith('RIFF') && head.endsWith('WEBP')) return 'image/webp'
  return undefined
}

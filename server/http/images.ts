import type { Context } from 'hono'
import { imageType } from '@/core/imageType'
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

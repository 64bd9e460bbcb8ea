/*
 * Takes a form with a message, optional details and pictures, and stores it in two tables. The
 * allowance is spent before the form is read, so a refused form counts as well. All fields and
 * pictures are checked before the transaction begins, and nothing is written unless they all pass.
 * Signing in is optional.
 */
import { Hono } from 'hono'
import { spend } from '../accounts/allowances'
import { sql } from '../database/sql'
import { limitBody } from '../http/bodyLimit'
import { type Image, readForm, readImage } from '../http/images'
import { Refusal, success } from '../http/reply'
import type { Services } from '../services'

const TEXT_LENGTH = { least: 5, most: 2000 }
const LONGEST_CONTACT = 100
const LARGEST_CONTEXT = 16 * 1024
const LARGEST_RECORD = 256 * 1024
const MOST_IMAGES = 3
const LARGEST_IMAGE = 1.5 * 1024 * 1024
/**
 * Comes to 4.8125 MiB: 4.5 for the pictures, 0.25 for the game, and 64 KiB for the other fields
 * and the form's own markup.
 */
const LARGEST_FORM = MOST_IMAGES * LARGEST_IMAGE + LARGEST_RECORD + 64 * 1024

/** Keeps what users write, for who runs the server to read in the database. */
export function feedbackRoute({ database, signIns, addressOf }: Services) {
  const routes = new Hono()

  routes.post('/feedback', limitBody(LARGEST_FORM), async (c) => {
    await spend(database, 'feedback of a client', addressOf(c))
    const form = await readForm(c)
    const text = readText(form, 'text', TEXT_LENGTH.most)
    // A missing text reads as empty and is refused here; the other fields may stay empty.
    if (Array.from(text).length < TEXT_LENGTH.least) throw new Refusal('feedbackInvalid')
    const contact = readText(form, 'contact', LONGEST_CONTACT)
    const context = readText(form, 'ctx', LARGEST_CONTEXT)
    const record = readText(form, 'record', LARGEST_RECORD)
    const images = await readImages(form)
    const token = c.req.header('Authorization')?.replace(/^Bearer /, '')
    // Without a token the message is kept with no user.
    const viewer = token ? await signIns.viewerOf(token) : undefined

    // One transaction, so a failing picture doesn't leave a message behind without it.
    await database.transaction(async (connection) => {
      const [{ id }] = await connection.rows<{ id: string }>(
        sql`INSERT INTO feedback (user_id, text, contact, context, record)
            VALUES (${viewer?.userId ?? null}, ${text}, ${contact}, ${context}, ${record})
            RETURNING id`,
      )
      // The place counts from 0 in the order of the form.
      for (const [place, { type, bytes }] of images.entries()) {
        await connection.rows(
          sql`INSERT INTO feedback_images (feedback_id, place, type, bytes)
              VALUES (${id}, ${place}, ${type}, ${bytes})`,
        )
      }
    })
    return success(c)
  })

  return routes
}

/**
 * Lengths count characters as users see them typed, not the halves that some consist of, nor the
 * second half of a line break that forms add on their way.
 */
function readText(form: FormData, name: string, longest: number): string {
  const value = form.get(name) ?? ''
  // A file sent under the name of a text field ends up here.
  if (typeof value !== 'string') throw new Refusal('feedbackInvalid')
  const text = value.replaceAll('\0', '').replaceAll('\r\n', '\n').trim()
  // Counted after trimming, so blanks around the text don't use up the limit.
  if (Array.from(text).length > longest) throw new Refusal('feedbackInvalid')
  return text
}

async function readImages(form: FormData): Promise<Image[]> {
  const files = form.getAll('images')
  const images = await Promise.all(files.map((file) => readImage(file, LARGEST_IMAGE)))
  const readable = images.filter((image) => image !== undefined)
  // One unreadable picture refuses the whole message, so the user learns of it instead of losing
  // the picture silently.
  if (readable.length > MOST_IMAGES || readable.length < files.length) {
    throw new Refusal('feedbackInvalid')
  }
  return readable
}

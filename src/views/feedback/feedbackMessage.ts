export const MOST_IMAGES = 3
export const LONGEST_TEXT = 2000
export const LONGEST_CONTACT = 100
const SHORTEST_TEXT = 5

/** What the errors name. */
export const FEEDBACK_LIMITS = {
  min: SHORTEST_TEXT,
  max: LONGEST_TEXT,
  contactMax: LONGEST_CONTACT,
}

export interface FeedbackMessage {
  text: string
  contact: string
  images: readonly File[]
  /** About the device, when it goes along. */
  context?: object
  /** The game on the board, when it goes along. */
  record?: string
}

/** As users count: some characters are two in the computer's counting. */
export function countCharacters(text: string): number {
  return Array.from(text).length
}

/** The key of the text that says what is wrong; null when the message can go. */
export function feedbackProblem({ text, contact, images }: FeedbackMessage): string | null {
  const length = countCharacters(text.trim())
  if (length < SHORTEST_TEXT) return 'feedback.errors.textShort'
  if (length > LONGEST_TEXT) return 'feedback.errors.textLong'
  if (countCharacters(contact.trim()) > LONGEST_CONTACT) return 'feedback.errors.contactLong'
  if (images.length > MOST_IMAGES) return 'feedback.errors.tooManyImages'
  return null
}

export function buildFeedbackForm({
  text,
  contact,
  images,
  context,
  record,
}: FeedbackMessage): FormData {
  const form = new FormData()
  form.append('text', text.trim())
  if (contact.trim()) form.append('contact', contact.trim())
  if (context) form.append('ctx', JSON.stringify(context))
  if (record) form.append('record', record)
  for (const [index, image] of images.entries()) {
    form.append('images', image, image.name || `image-${index + 1}.jpg`)
  }
  return form
}

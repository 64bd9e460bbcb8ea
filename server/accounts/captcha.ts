/*
 * Makes proof-of-work challenges and checks their solutions before a guarded action goes on. A
 * challenge carries its scene and is signed, so the server stores nothing when handing one out.
 * Only a solved one leaves a row in solved_challenges, which makes it good for a single use. What
 * a client sends is first decoded and checked for its shape, then verified, then marked as used.
 */
import { randomInt } from 'node:crypto'
import { type Challenge, type Payload, createChallenge, verifySolution } from 'altcha-lib'
import { deriveKey } from 'altcha-lib/algorithms/pbkdf2'
import { isJsonObject } from '@/core/records/jsonValue'
import { type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import type { Fields } from '../http/fields'
import { Refusal } from '../http/reply'
import type { Secrets } from '../secrets'
import type { CaptchaMode } from '../settings'

/** "message": before a code is sent. "account": before a password is tried once more. */
export const CAPTCHA_SCENES = ['message', 'account'] as const
export type CaptchaScene = (typeof CAPTCHA_SCENES)[number]

/** Half a second of work on a desktop, some seconds on an old phone. */
const WORK = { cost: 1000, least: 500, most: 1500 }
/**
 * Must stay shorter than the hour for which a solved challenge is recorded, or one could still
 * verify after its record has run out.
 */
const LIFE_MS = 10 * 60 * 1000
const LONGEST_PAYLOAD = 10_000

export class Captcha {
  constructor(
    private readonly database: Database,
    private readonly secrets: Secrets,
    readonly mode: CaptchaMode,
  ) {}

  /**
   * The upper bound of randomInt is exclusive, so the counter lies between 500 and 1499. The
   * client has to search for it, and a higher one means more work.
   */
  makeChallenge(scene: CaptchaScene): Promise<Challenge> {
    return createChallenge({
      algorithm: 'PBKDF2/SHA-256',
      cost: WORK.cost,
      counter: randomInt(WORK.least, WORK.most),
      data: { scene },
      deriveKey,
      expiresAt: new Date(Date.now() + LIFE_MS),
      hmacSignatureSecret: this.secrets.captcha,
      hmacKeySignatureSecret: this.secrets.captchaKeys,
    })
  }

  /** In mode "observe" clients do the work, and who can't is let through. */
  async demand(fields: Fields, scene: CaptchaScene) {
    if (this.mode !== 'enforce') return
    const payload = readPayload(fields.text('captcha_payload', LONGEST_PAYLOAD))
    // A payload that is missing or unreadable gets its own error code, unlike one that was read
    // but failed the check.
    if (!payload) throw new Refusal('captchaFailed', { errorCode: 'captcha_required' })
    if (!(await this.isSolved(payload, scene))) throw new Refusal('captchaFailed')
  }

  private async isSolved({ challenge, solution }: Payload, scene: CaptchaScene): Promise<boolean> {
    const { verified } = await verifySolution({
      challenge,
      solution,
      deriveKey,
      hmacSignatureSecret: this.secrets.captcha,
      hmacKeySignatureSecret: this.secrets.captchaKeys,
    })
    // A solution counts only for the scene it was made for: one for "message" doesn't open
    // "account".
    if (!verified || challenge.parameters.data?.scene !== scene || !challenge.signature)
      return false
    // Comes after the verification, so that only genuine signatures fill the table. If the same
    // solution arrives twice, even at once, one insert returns a row and the other hits the
    // conflict and yields undefined, which counts as unsolved.
    const first = await firstRow(
      this.database,
      sql`INSERT INTO solved_challenges (signature, ends_at)
          VALUES (${challenge.signature}, now() + interval '1 hour')
          ON CONFLICT DO NOTHING RETURNING signature`,
    )
    return first !== undefined
  }
}

/** The widget sends its challenge and solution as JSON in Base64. */
function readPayload(text: string): Payload | undefined {
  try {
    // Buffer.from skips characters that aren't Base64 instead of throwing, so broken input, the
    // empty text included, shows up as an error of JSON.parse.
    const value: unknown = JSON.parse(Buffer.from(text, 'base64').toString())
    return isPayload(value) ? value : undefined
  } catch {
    return undefined
  }
}

/**
 * Looks only at the outer shape, enough for isSolved to read the parameters and signature without
 * a TypeError. Whether the values are right is left to verifySolution.
 */
function isPayload(value: unknown): value is Payload {
  return (
    isJsonObject(value) &&
    isJsonObject(value.challenge) &&
    isJsonObject(value.challenge.parameters) &&
    typeof value.challenge.signature === 'string' &&
    isJsonObject(value.solution)
  )
}

import { createHash, randomBytes } from 'node:crypto'
import { SignJWT, errors, jwtVerify } from 'jose'
import { type Database, firstRow } from '../database/database'
import { sql } from '../database/sql'
import type { Secrets } from '../secrets'
import { hashNetwork } from './hashNetwork'

/** Who sends a request, and through which of the user's sign-ins. */
export interface Viewer {
  userId: string
  signInId: string
}

export interface Tokens {
  access_token: string
  refresh_token: string
}

/**
 * How the user showed to be one. A password counts only as long as it is the account's: one that is
 * changed while somebody signs in with it must not leave them inside.
 */
export type SignInProof = { kind: 'code' | 'wechat' } | { kind: 'password'; hash: string | null }

/**
 * A sign-in lasts until somebody signs out, or for 90 days without use. Its refresh token stays the
 * same: every tab holds a copy, and one tab's refresh must not sign the others out.
 */
export class SignIns {
  constructor(
    private readonly database: Database,
    private readonly secrets: Secrets,
  ) {}

  /** Nothing where the proof no longer counts. */
  async start(
    userId: string,
    networkAddress: string,
    proof: SignInProof,
  ): Promise<Tokens | undefined> {
    const refreshToken = randomBytes(32).toString('base64url')
    const password = proof.kind === 'password' ? proof.hash : null
    const signIn = await firstRow<{ id: string }>(
      this.database,
      sql`INSERT INTO sign_ins (user_id, refresh_hash, network_hash, code_entered_at)
          SELECT id, ${hash(refreshToken)}, ${this.hashNetwork(networkAddress)},
            CASE WHEN ${proof.kind === 'code'} THEN now() END
          FROM users WHERE id = ${userId} AND (${password}::text IS NULL OR password_hash = ${password})
          FOR SHARE
          RETURNING id`,
    )
    if (!signIn) return undefined
    const accessToken = await this.signAccessToken({ userId, signInId: signIn.id })
    return { access_token: accessToken, refresh_token: refreshToken }
  }

  /** For some minutes a code counts in place of the password, which may be forgotten or stolen. */
  async hasFreshCode({ signInId }: Viewer): Promise<boolean> {
    const signIn = await firstRow(
      this.database,
      sql`SELECT id FROM sign_ins
          WHERE id = ${signInId} AND code_entered_at > now() - interval '15 minutes'`,
    )
    return signIn !== undefined
  }

  /** A fresh access token; nothing once the sign-in has ended. */
  async renew(refreshToken: string): Promise<string | undefined> {
    const signIn = await firstRow<{ id: string; user_id: string }>(
      this.database,
      sql`SELECT id, user_id FROM sign_ins
          WHERE refresh_hash = ${hash(refreshToken)} AND used_at > now() - interval '90 days'`,
    )
    return signIn && this.signAccessToken({ userId: signIn.user_id, signInId: signIn.id })
  }

  async noteUse(refreshToken: string, networkAddress: string) {
    await this.database.rows(
      sql`UPDATE sign_ins SET used_at = now(), network_hash = ${this.hashNetwork(networkAddress)}
          WHERE refresh_hash = ${hash(refreshToken)}`,
    )
  }

  /** What stays for its 90 days is the network: who signed out wants in again. */
  async end(refreshToken: string) {
    await this.database.rows(
      sql`UPDATE sign_ins SET refresh_hash = NULL WHERE refresh_hash = ${hash(refreshToken)}`,
    )
  }

  async endOthers({ userId, signInId }: Viewer) {
    await this.database.rows(
      sql`DELETE FROM sign_ins WHERE user_id = ${userId} AND id <> ${signInId}`,
    )
  }

  /**
   * Asks the database too: an access token ends with its sign-in. Also about one that is over, since its
   * client will want another, and signs its user out if it gets none: while the database is away, that
   * would be everybody who comes back.
   */
  async viewerOf(accessToken: string): Promise<Viewer | undefined> {
    const signIn = await firstRow<{ id: string; user_id: string }>(
      this.database,
      sql`SELECT id, user_id FROM sign_ins
          WHERE id = ${await this.readAccessToken(accessToken)} AND refresh_hash IS NOT NULL`,
    )
    return signIn && { userId: signIn.user_id, signInId: signIn.id }
  }

  private hashNetwork(networkAddress: string): string {
    return hashNetwork(this.secrets.networks, networkAddress)
  }

  private signAccessToken({ userId, signInId }: Viewer): Promise<string> {
    return new SignJWT({ sid: signInId })
      .setProtectedHeader({ alg: 'HS256' })
      .setSubject(userId)
      .setIssuedAt()
      .setExpirationTime('30 minutes')
      .sign(this.secrets.accessTokens)
  }

  /** The sign-in that it belongs to; null when it is no longer good. */
  private async readAccessToken(token: string): Promise<string | null> {
    try {
      const { payload } = await jwtVerify(token, this.secrets.accessTokens, {
        algorithms: ['HS256'],
      })
      return typeof payload.sid === 'string' ? payload.sid : null
    } catch (error) {
      if (error instanceof errors.JOSEError) return null
      throw error
    }
  }
}

function hash(refreshToken: string): string {
  return createHash('sha256').update(refreshToken).digest('hex')
}

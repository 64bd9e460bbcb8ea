import { hkdfSync, randomBytes } from 'node:crypto'
import { linkSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** A shorter one, such as an empty file, would sign logins with a key that can be guessed. */
export const SHORTEST_SECRET = 32

/** One key for each purpose, so that what one of them signs means nothing to another. */
export interface Secrets {
  accessTokens: Uint8Array
  codes: Uint8Array
  networks: Uint8Array
  captcha: string
  captchaKeys: string
}

export function loadSecrets(dataFolder: string, given?: string): Secrets {
  const secret = given ?? readOrMakeSecret(join(dataFolder, 'secret'))
  const derive = (purpose: string) => Buffer.from(hkdfSync('sha256', secret, 'qivora', purpose, 32))
  return {
    accessTokens: derive('access tokens'),
    codes: derive('codes'),
    networks: derive('networks'),
    captcha: derive('captcha').toString('hex'),
    captchaKeys: derive('captcha keys').toString('hex'),
  }
}

/**
 * If several servers start for the first time at once, one of them makes the secret. It appears whole or not at
 * all.
 */
function readOrMakeSecret(file: string): string {
  const draft = `${file}.${process.pid}`
  writeFileSync(draft, randomBytes(32).toString('hex'), { mode: 0o600, flush: true })
  try {
    linkSync(draft, file)
  } catch (error) {
    if (!isExisting(error)) throw error
  } finally {
    rmSync(draft)
  }
  const secret = readFileSync(file, 'utf8')
  if (secret.length < SHORTEST_SECRET) throw new Error(`${file} holds no secret. Delete it.`)
  return secret
}

function isExisting(error: unknown): boolean {
  return error instanceof Error && 'code' in error && error.code === 'EEXIST'
}

import { type ScryptOptions, randomBytes, scrypt, timingSafeEqual } from 'node:crypto'

interface Cost {
  N: number
  r: number
  p: number
}

/** 32 MiB and some 100 ms for each guess. */
const COST: Cost = { N: 2 ** 15, r: 8, p: 1 }
const KEY_BYTES = 32

export class Passwords {
  constructor(private readonly cost = COST) {}

  /** The cost stands in the hash, so that it can be raised for new passwords. */
  async hash(password: string): Promise<string> {
    const { N, r, p } = this.cost
    const salt = randomBytes(16)
    const key = await deriveKey(password, salt, this.cost)
    return ['scrypt', N, r, p, salt.toString('hex'), key.toString('hex')].join('$')
  }

  /** Takes as long for an account without a password as for a wrong one, so that neither shows. */
  async isRight(password: string, hash: string | null): Promise<boolean> {
    if (!hash) {
      await deriveKey(password, randomBytes(16), this.cost)
      return false
    }
    const [, N, r, p, salt, key] = hash.split('$')
    const cost = { N: Number(N), r: Number(r), p: Number(p) }
    const derived = await deriveKey(password, Buffer.from(salt, 'hex'), cost)
    return timingSafeEqual(derived, Buffer.from(key, 'hex'))
  }
}

function deriveKey(password: string, salt: Buffer, cost: ScryptOptions): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const options = { ...cost, maxmem: 64 * 1024 * 1024 }
    scrypt(password.normalize(), salt, KEY_BYTES, options, (error, key) =>
      error ? reject(error) : resolve(key),
    )
  })
}

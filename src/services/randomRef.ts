/** Letters and digits that can't be mistaken for each other when a user reads them out. */
const ALPHABET = 'ABCDEFGHIJKLMNOPQRSTUVWXYZ234567'
const CLIENT_ID_LENGTH = 32

export function randomRef(length: number): string {
  const bytes = crypto.getRandomValues(new Uint8Array(length))
  return Array.from(bytes, (byte) => ALPHABET.charAt(byte % ALPHABET.length)).join('')
}

/** Whatever is new carries one, by which the server knows it when it is sent again. */
export const newClientId = () => randomRef(CLIENT_ID_LENGTH)

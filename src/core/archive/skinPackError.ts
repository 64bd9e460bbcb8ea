export type SkinPackErrorCode =
  | 'zip64'
  | 'not-zip'
  | 'bad-zip'
  | 'encrypted'
  | 'too-large'
  | 'zip-method'
  | 'bad-ini'
  | 'bad-sprite'
  | 'bad-json'
  | 'bad-candidate'

/** Why a zip file or a pack of skin files can't be read. Screens word the code; the message is for developers. */
export class SkinPackError extends Error {
  constructor(
    readonly code: SkinPackErrorCode,
    message: string = code,
    options?: ErrorOptions,
  ) {
    super(message, options)
    this.name = 'SkinPackError'
  }
}

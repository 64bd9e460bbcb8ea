/** What every call of the server answers. Code 0 means success; `msg` is worded for the user. */
export interface ServerReply<Data = unknown> {
  code: number
  msg: string
  /** null where the server has nothing to hand over; a failure may carry its `error_code` here. */
  data: Data | null
}

export function isServerReply(body: unknown): body is ServerReply {
  return (
    typeof body === 'object' && body !== null && 'code' in body && typeof body.code === 'number'
  )
}

/** The server's own name for a refusal, for the cases in which the client can go on. */
export function errorCodeOf({ data }: ServerReply): string | null {
  if (typeof data !== 'object' || data === null || !('error_code' in data)) return null
  return typeof data.error_code === 'string' ? data.error_code : null
}

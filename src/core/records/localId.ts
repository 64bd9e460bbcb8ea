const LOCAL_ID = /^local-[0-9a-f-]{36}$/

/** Whether an id belongs to an item of this device. Such ids are never sent to the server as ids. */
export function isLocalId(value: unknown): value is string {
  return typeof value === 'string' && LOCAL_ID.test(value)
}

/*
 * Answers the stored device id when it has the expected length, and otherwise makes a random one
 * and tries to store it.
 */
import { readStoredText, writeStoredText } from '../keyValueStorage'
import { randomRef } from '../randomRef'

const DEVICE_ID_KEY = 'telemetry_device_id'
const DEVICE_ID_LENGTH = 16

export interface DeviceId {
  deviceId: string
  /** The id couldn't be stored and ends with this page. */
  ephemeral: boolean
}

let ephemeralId: string | null = null

export function readDeviceId(): DeviceId {
  const stored = readStoredText(DEVICE_ID_KEY)
  if (stored?.length === DEVICE_ID_LENGTH) return { deviceId: stored, ephemeral: false }

  // While storing fails, later calls reuse the id of the first one and try again to store it.
  const deviceId = ephemeralId ?? randomRef(DEVICE_ID_LENGTH)
  if (writeStoredText(DEVICE_ID_KEY, deviceId)) return { deviceId, ephemeral: false }
  ephemeralId = deviceId
  return { deviceId, ephemeral: true }
}

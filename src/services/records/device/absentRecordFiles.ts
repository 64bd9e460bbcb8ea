import type { NativeRecordFiles } from '../../platform/adapter'

/** Where the platform keeps no files, the device's library is empty and takes no records. */
export const absentRecordFiles: NativeRecordFiles = {
  read: async () => null,
  write: refuse,
  // The index of nothing needn't be kept.
  overwrite: async () => {},
  remove: refuse,
  list: async () => [],
}

async function refuse(): Promise<never> {
  throw new Error('This platform keeps no records on the device')
}

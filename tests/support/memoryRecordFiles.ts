import type { NativeRecordFiles } from '@/services/platform/adapter'

/** The record files of a shell, in memory. As in files, everything is kept as JSON text. */
export function memoryRecordFiles(texts = new Map<string, string>()): NativeRecordFiles {
  return {
    read: async (name) => JSON.parse(texts.get(name) ?? 'null'),
    write: async (name, value) => void texts.set(name, JSON.stringify(value)),
    remove: async (name) => void texts.delete(name),
    list: async () => [...texts.keys()],
  }
}

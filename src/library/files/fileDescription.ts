import { fileExtension } from '@/core/archive/paths'
import { isRecordFileName } from './folderEntries'

const KIB = 1024
const MIB = KIB * KIB

/** The form of a game's file in capitals; "" for any other file. */
export function recordFileFormatLabel(name: string): string {
  return isRecordFileName(name) ? fileExtension(name).toUpperCase() : ''
}

export function formatFileSize(bytes: number): string {
  if (!Number.isFinite(bytes) || bytes < 0) return ''
  if (bytes < KIB) return `${bytes} B`
  if (bytes < MIB) return `${Math.round(bytes / KIB)} KB`
  const size = bytes / MIB
  return `${size < 10 ? size.toFixed(1) : Math.round(size)} MB`
}

/** The hour counts in this year, and the year in others. */
export function formatListDate(time: number, locale: string, now = Date.now()): string {
  if (!Number.isFinite(time) || time <= 0) return ''
  const date = new Date(time)
  const isThisYear = date.getFullYear() === new Date(now).getFullYear()
  const day = { month: 'numeric', day: 'numeric' } as const
  return date.toLocaleString(
    locale,
    isThisYear ? { ...day, hour: '2-digit', minute: '2-digit' } : { ...day, year: 'numeric' },
  )
}

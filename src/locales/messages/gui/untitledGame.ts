import type { MessageRow } from '@/locales/rows'

/** Stored as a title, and later taken for none in all four languages: an old text must stay readable. */
export const untitledGame: MessageRow = [
  '未命名棋谱',
  '未命名棋譜',
  'Untitled game',
  'Ván cờ chưa đặt tên',
]

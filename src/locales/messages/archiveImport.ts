import type { MessageRows } from '@/locales/rows'

export const archiveImport = {
  reading: ['正在读取压缩包…', '正在读取压缩包…', 'Reading the archive…', 'Reading the archive…'],
  nothingFound: [
    '压缩包里没有找到棋谱或象棋皮肤',
    '压缩包里没有找到棋谱或象棋皮肤',
    'No games or xiangqi skins found in this archive',
    'No games or xiangqi skins found in this archive',
  ],
  chooseTitle: [
    '压缩包里既有皮肤也有棋谱',
    '压缩包里既有皮肤也有棋谱',
    'This archive has both skins and games',
    'This archive has both skins and games',
  ],
  asSkins: ['导入为皮肤', '导入为皮肤', 'Import as skins', 'Import as skins'],
  asRecords: [
    '导入其中的 {n} 个棋谱',
    '导入其中的 {n} 个棋谱',
    'Import the games in it ({n})',
    'Import the games in it ({n})',
  ],
  cancel: ['Cancel', 'Cancel', 'Cancel', 'Cancel'],
  webUnsupported: [
    '网页版不支持 rar / 7z 压缩包，请先解压后导入，或使用 App',
    '网页版不支持 rar / 7z 压缩包，请先解压后导入，或使用 App',
    'The web version doesn’t open RAR / 7z archives. Extract it first, or use the app.',
    'The web version doesn’t open RAR / 7z archives. Extract it first, or use the app.',
  ],
  needNetwork: [
    '需要联网才能打开 rar / 7z 压缩包（第一次要下载解压组件）',
    '需要联网才能打开 rar / 7z 压缩包（第一次要下载解压组件）',
    'An internet connection is needed to open RAR / 7z archives (the extractor is downloaded the first time)',
    'An internet connection is needed to open RAR / 7z archives (the extractor is downloaded the first time)',
  ],
  encryptedOrSplit: [
    '不支持加密或分卷的压缩包',
    '不支持加密或分卷的压缩包',
    'Encrypted or multi-part archives aren’t supported',
    'Encrypted or multi-part archives aren’t supported',
  ],
  tooLarge: [
    '压缩包太大：解压后最多 200MB、5000 个文件，单个文件不超过 50MB',
    '压缩包太大：解压后最多 200MB、5000 个文件，单个文件不超过 50MB',
    'Archive too large: at most 200 MB and 5,000 files when extracted, 50 MB per file',
    'Archive too large: at most 200 MB and 5,000 files when extracted, 50 MB per file',
  ],
  readFailed: [
    '压缩包读不出来，可能已损坏',
    '压缩包读不出来，可能已损坏',
    'Couldn’t read this archive; it may be damaged',
    'Couldn’t read this archive; it may be damaged',
  ],
} satisfies MessageRows

/*
 * Holds what the user reads while an archive is imported: the wait, the choice between skins and
 * games when it has both, and the reasons why it can't be opened. Each row gives one message in
 * Simplified Chinese, Traditional Chinese, English and Vietnamese, in that order.
 */
import type { MessageRows } from '@/locales/rows'

/**
 * Only `asRecords` takes an argument. Its English text puts the number in brackets, "Import the
 * games in it (1)", and so needs no plural form. The limits in `tooLarge` are written out in the
 * texts: if a limit changes, all four have to be changed by hand. `cancel` is "Hủy" in Vietnamese,
 * like the button that `controlTexts` sets for Vant.
 */
export const archiveImport = {
  reading: ['正在读取压缩包…', '正在讀取壓縮檔…', 'Reading the archive…', 'Đang đọc tệp nén…'],
  nothingFound: [
    '压缩包里没有找到棋谱或象棋皮肤',
    '壓縮檔裡沒有找到棋譜或象棋造型',
    'No games or xiangqi skins found in this archive',
    'Không tìm thấy ván cờ hay giao diện cờ tướng nào trong tệp nén này',
  ],
  chooseTitle: [
    '压缩包里既有皮肤也有棋谱',
    '壓縮檔裡既有造型也有棋譜',
    'This archive has both skins and games',
    'Tệp nén này có cả giao diện lẫn ván cờ',
  ],
  asSkins: ['导入为皮肤', '匯入為造型', 'Import as skins', 'Nhập làm giao diện'],
  asRecords: [
    '导入其中的 {n} 个棋谱',
    '匯入其中的 {n} 局棋譜',
    'Import the games in it ({n})',
    'Nhập {n} ván cờ bên trong',
  ],
  cancel: ['取消', '取消', 'Cancel', 'Hủy'],
  webUnsupported: [
    '网页版不支持 rar / 7z 压缩包，请先解压后导入，或使用 App',
    '網頁版不支援 rar / 7z 壓縮檔，請先解壓縮再匯入，或使用 App',
    'The web version doesn’t open RAR / 7z archives. Extract it first, or use the app.',
    'Bản web không mở được tệp nén RAR / 7z. Hãy giải nén trước hoặc dùng ứng dụng.',
  ],
  needNetwork: [
    '需要联网才能打开 rar / 7z 压缩包（第一次要下载解压组件）',
    '需要連線才能開啟 rar / 7z 壓縮檔（第一次要下載解壓縮元件）',
    'An internet connection is needed to open RAR / 7z archives (the extractor is downloaded the first time)',
    'Cần có mạng để mở tệp nén RAR / 7z (lần đầu phải tải bộ giải nén)',
  ],
  encryptedOrSplit: [
    '不支持加密或分卷的压缩包',
    '不支援加密或分割的壓縮檔',
    'Encrypted or multi-part archives aren’t supported',
    'Không hỗ trợ tệp nén có mật khẩu hoặc chia nhiều phần',
  ],
  tooLarge: [
    '压缩包太大：解压后最多 200MB、5000 个文件，单个文件不超过 50MB',
    '壓縮檔太大：解壓縮後最多 200MB、5000 個檔案，單一檔案不超過 50MB',
    'Archive too large: at most 200 MB and 5,000 files when extracted, 50 MB per file',
    'Tệp nén quá lớn: tối đa 200 MB và 5.000 tệp sau khi giải nén, mỗi tệp không quá 50 MB',
  ],
  readFailed: [
    '压缩包读不出来，可能已损坏',
    '無法讀取這個壓縮檔，可能已損毀',
    'Couldn’t read this archive; it may be damaged',
    'Không đọc được tệp nén này; có thể tệp đã hỏng',
  ],
} satisfies MessageRows

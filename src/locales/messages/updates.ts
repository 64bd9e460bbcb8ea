/*
 * Holds the texts about versions, update checks, automatic download and release notes, one row of
 * four languages each. The rows lie flat, so `textsOf` turns them into a single level of keys with
 * the text of the chosen language.
 */
import type { MessageRows } from '@/locales/rows'

/**
 * The names in braces are arguments and must be spelled alike in all four texts of a row, since
 * callers pass one set for every language. With build 12, seq 3 and id ab, the English `buildLine`
 * reads "build 12 · web bundle #3 (ab)"; the # and the parentheses are plain text.
 */
export const updates = {
  title: ['版本更新', '版本更新', 'Updates', 'Cập nhật'],
  current: ['当前版本', '目前版本', 'Current version', 'Phiên bản hiện tại'],
  buildLine: [
    'build {build} · 网页包 #{seq} ({id})',
    'build {build} · 網頁包 #{seq} ({id})',
    'build {build} · web bundle #{seq} ({id})',
    'build {build} · gói web #{seq} ({id})',
  ],
  check: ['检查更新', '檢查更新', 'Check for updates', 'Kiểm tra cập nhật'],
  checking: ['正在检查…', '正在檢查…', 'Checking…', 'Đang kiểm tra…'],
  upToDate: [
    '已是最新版本',
    '已是最新版本',
    "You're on the latest version",
    'Bạn đang dùng phiên bản mới nhất',
  ],
  checkFailed: [
    '检查失败，请稍后重试',
    '檢查失敗，請稍後再試',
    "Couldn't check. Please try again later.",
    'Không kiểm tra được. Vui lòng thử lại sau.',
  ],
  offline: [
    '当前离线，联网后再检查',
    '目前離線，連線後再檢查',
    "You're offline. Connect to check for updates.",
    'Bạn đang ngoại tuyến. Hãy kết nối mạng để kiểm tra cập nhật.',
  ],
  autoDownload: [
    '自动下载更新',
    '自動下載更新',
    'Download updates automatically',
    'Tự động tải cập nhật',
  ],
  autoDownloadDesc: [
    '仅在 Wi-Fi 下后台下载新版本安装包，下好后提示安装',
    '只在 Wi-Fi 下於背景下載新版本，下載完成後提示安裝',
    'Download new versions in the background on Wi-Fi only, then ask to install',
    'Chỉ tải phiên bản mới trong nền khi có Wi-Fi, tải xong sẽ hỏi để cài đặt',
  ],
  changelog: ['更新日志', '更新紀錄', 'Release notes', 'Ghi chú phát hành'],
  changelogTitle: ['更新日志', '更新紀錄', 'Release notes', 'Ghi chú phát hành'],
  changelogEmpty: [
    '暂无更新日志',
    '目前沒有更新紀錄',
    'No release notes yet',
    'Chưa có ghi chú phát hành',
  ],
  changelogFailed: [
    '更新日志加载失败',
    '更新紀錄載入失敗',
    "Couldn't load release notes",
    'Không tải được ghi chú phát hành',
  ],
  hotUpdate: ['功能更新', '功能更新', 'Feature update', 'Cập nhật tính năng'],
} satisfies MessageRows

import type { MessageRows } from '@/locales/rows'

export const updates = {
  title: ['Title', 'Title', 'Title', 'Title'],
  current: ['Current', 'Current', 'Current', 'Current'],
  buildLine: [
    'build {build} · 网页包 #{seq} ({id})',
    'build {build} · 网页包 #{seq} ({id})',
    'build {build} · web bundle #{seq} ({id})',
    'build {build} · web bundle #{seq} ({id})',
  ],
  check: ['Check', 'Check', 'Check', 'Check'],
  checking: ['Checking', 'Checking', 'Checking', 'Checking'],
  upToDate: [
    '已是最新版本',
    '已是最新版本',
    "You're on the latest version",
    "You're on the latest version",
  ],
  checkFailed: [
    '检查失败，请稍后重试',
    '检查失败，请稍后重试',
    "Couldn't check. Please try again later.",
    "Couldn't check. Please try again later.",
  ],
  offline: [
    '当前离线，联网后再检查',
    '当前离线，联网后再检查',
    "You're offline. Connect to check for updates.",
    "You're offline. Connect to check for updates.",
  ],
  autoDownload: ['Auto download', 'Auto download', 'Auto download', 'Auto download'],
  autoDownloadDesc: [
    '仅在 Wi-Fi 下后台下载新版本安装包，下好后提示安装',
    '仅在 Wi-Fi 下后台下载新版本安装包，下好后提示安装',
    'Download new versions in the background on Wi-Fi only, then ask to install',
    'Download new versions in the background on Wi-Fi only, then ask to install',
  ],
  changelog: ['Changelog', 'Changelog', 'Changelog', 'Changelog'],
  changelogTitle: ['Changelog title', 'Changelog title', 'Changelog title', 'Changelog title'],
  changelogEmpty: ['暂无更新日志', '暂无更新日志', 'No release notes yet', 'No release notes yet'],
  changelogFailed: [
    '更新日志加载失败',
    '更新日志加载失败',
    "Couldn't load release notes",
    "Couldn't load release notes",
  ],
  hotUpdate: ['功能更新', '功能更新', 'Feature update', 'Feature update'],
} satisfies MessageRows

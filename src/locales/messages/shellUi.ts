/*
 * Holds the texts for an expired session, WeChat sign-in, the reload prompt and a drawer entry,
 * each as a row of four languages. `textsOf` takes one column of every row and keeps the nesting,
 * so `webUpdate.refreshLater` becomes 'Later' for en-US.
 */
import type { MessageRows } from '@/locales/rows'

/**
 * A row's order is its only link to a language: two swapped texts still compile and show up in the
 * wrong one. `satisfies` rejects a row with fewer or more than four texts, yet keeps the exact
 * keys in the type.
 */
export const shellUi = {
  sessionExpired: [
    '登录已过期，请重新登录',
    '登入已過期，請重新登入',
    'Your session has expired. Please sign in again.',
    'Phiên đăng nhập đã hết hạn. Vui lòng đăng nhập lại.',
  ],
  wechat: {
    stateInvalid: [
      '微信登录状态校验失败，请重试',
      '微信登入驗證失敗，請重試',
      'WeChat sign-in verification failed. Please try again.',
      'Không xác minh được đăng nhập WeChat. Vui lòng thử lại.',
    ],
    loggingIn: [
      '微信登录中...',
      '微信登入中...',
      'Signing in with WeChat...',
      'Đang đăng nhập bằng WeChat...',
    ],
    failed: [
      '微信登录失败',
      '微信登入失敗',
      'WeChat sign-in failed',
      'Không đăng nhập được bằng WeChat',
    ],
    failedRetry: [
      '微信登录失败，请重试',
      '微信登入失敗，請重試',
      'WeChat sign-in failed. Please try again.',
      'Không đăng nhập được bằng WeChat. Vui lòng thử lại.',
    ],
  },
  webUpdate: {
    message: [
      '是否刷新页面以更新到最新版本？',
      '要重新整理頁面，更新到最新版本嗎？',
      'Reload the page to update to the latest version?',
      'Tải lại trang để cập nhật lên phiên bản mới nhất?',
    ],
    refreshNow: ['立即刷新', '立即重新整理', 'Reload now', 'Tải lại ngay'],
    refreshLater: ['稍后刷新', '稍後再說', 'Later', 'Để sau'],
    nextLaunch: [
      '新版本将在下次打开时生效',
      '新版本將在下次開啟時生效',
      'The new version will take effect next time you open the app',
      'Phiên bản mới sẽ có hiệu lực vào lần mở sau',
    ],
  },
  drawer: {
    liveRecognition: ['实时识别', '即時辨識', 'Live recognition', 'Nhận diện trực tiếp'],
  },
} satisfies MessageRows

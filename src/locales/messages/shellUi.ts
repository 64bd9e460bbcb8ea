import type { MessageRows } from '@/locales/rows'

export const shellUi = {
  sessionExpired: [
    '登录已过期，请重新登录',
    '登录已过期，请重新登录',
    'Your session has expired. Please sign in again.',
    'Your session has expired. Please sign in again.',
  ],
  wechat: {
    stateInvalid: [
      '微信登录状态校验失败，请重试',
      '微信登录状态校验失败，请重试',
      'WeChat sign-in verification failed. Please try again.',
      'WeChat sign-in verification failed. Please try again.',
    ],
    loggingIn: [
      '微信登录中...',
      '微信登录中...',
      'Signing in with WeChat...',
      'Signing in with WeChat...',
    ],
    failed: ['微信登录失败', '微信登录失败', 'WeChat sign-in failed', 'WeChat sign-in failed'],
    failedRetry: [
      '微信登录失败，请重试',
      '微信登录失败，请重试',
      'WeChat sign-in failed. Please try again.',
      'WeChat sign-in failed. Please try again.',
    ],
  },
  webUpdate: {
    message: [
      '是否刷新页面以更新到最新版本？',
      '是否刷新页面以更新到最新版本？',
      'Reload the page to update to the latest version?',
      'Reload the page to update to the latest version?',
    ],
    refreshNow: ['立即刷新', '立即刷新', 'Reload now', 'Reload now'],
    refreshLater: ['稍后刷新', '稍后刷新', 'Later', 'Later'],
    nextLaunch: [
      '新版本将在下次打开时生效',
      '新版本将在下次打开时生效',
      'The new version will take effect next time you open the app',
      'The new version will take effect next time you open the app',
    ],
  },
  drawer: {
    liveRecognition: [
      'Live recognition',
      'Live recognition',
      'Live recognition',
      'Live recognition',
    ],
  },
} satisfies MessageRows

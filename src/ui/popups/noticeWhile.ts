import { showLoadingToast } from 'vant'

const NOTICE_DELAY_MS = 300

/** Where something takes longer than a moment, says what it is and holds taps back until it is done. */
export async function noticeWhile<Result>(message: string, work: Promise<Result>): Promise<Result> {
  let notice: { close: () => void } | undefined
  const timer = setTimeout(() => {
    notice = showLoadingToast({ message, duration: 0, forbidClick: true })
  }, NOTICE_DELAY_MS)
  try {
    return await work
  } finally {
    clearTimeout(timer)
    notice?.close()
  }
}

/** Status texts of engines that aren't ours. */
const STARTED = ['Running', '引擎权重就绪', '正在启动引擎', '引擎已就绪']
const PREPARING = '正在准备引擎权重'

/** How much of the engine's data is there, 0 to 1; null for a status that doesn't tell. */
export function readDownloadProgress(status: string): number | null {
  if (status.includes('Downloading')) {
    const [, received, total] = /\((\d+)\/(\d+)\)/.exec(status) ?? []
    return total ? Number(received) / Number(total) : null
  }
  if (status.includes(PREPARING)) {
    const percent = /([\d.]+)\s*%/.exec(status)?.[1] ?? 0
    return Math.min(1, Number(percent) / 100)
  }
  return STARTED.some((text) => status.includes(text)) ? 1 : null
}

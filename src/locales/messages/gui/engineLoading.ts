import type { MessageRows } from '@/locales/rows'

export const engineLoading = {
  engineIsLoading: ['引擎加载中', '引擎加载中', 'Engine is loading', 'Engine is loading'],
  pleaseWait: [
    '首次加载速度可能较慢，请耐心等待',
    '首次加载速度可能较慢，请耐心等待',
    'The first load may take a while. Please wait.',
    'The first load may take a while. Please wait.',
  ],
  progressStuck: ['进度长时间没变化？', '进度长时间没变化？', 'Progress stuck?', 'Progress stuck?'],
  clickForReload: ['点我重新加载', '点我重新加载', 'Click to reload', 'Click to reload'],
  qqGroupInfo: ['Qq group info', 'Qq group info', 'Qq group info', 'Qq group info'],
  errorRef: ['错误码 {ref}', '错误码 {ref}', 'Error code {ref}', 'Error code {ref}'],
  memClampThreads: [
    '内存不足，线程数已调整为 {n}',
    '内存不足，线程数已调整为 {n}',
    'Not enough memory, thread count adjusted to {n}',
    'Not enough memory, thread count adjusted to {n}',
  ],
  memClampHash: [
    '内存不足，置换表已调整为 {n} MB',
    '内存不足，置换表已调整为 {n} MB',
    'Not enough memory, hash size adjusted to {n} MB',
    'Not enough memory, hash size adjusted to {n} MB',
  ],
  sentinelKillHash: [
    '上次引擎内存占用过高导致页面崩溃，已自动将置换表调低到 {n} MB',
    '上次引擎内存占用过高导致页面崩溃，已自动将置换表调低到 {n} MB',
    'The page crashed last time because the engine used too much memory. Hash size has been lowered to {n} MB.',
    'The page crashed last time because the engine used too much memory. Hash size has been lowered to {n} MB.',
  ],
  sentinelKillThreads: [
    '上次引擎内存占用过高导致页面崩溃，已自动将线程数调低到 {n}',
    '上次引擎内存占用过高导致页面崩溃，已自动将线程数调低到 {n}',
    'The page crashed last time because the engine used too much memory. Thread count has been lowered to {n}.',
    'The page crashed last time because the engine used too much memory. Thread count has been lowered to {n}.',
  ],
  enginePositionRejected: [
    '引擎无法分析此局面，已停止重试。请修改局面或检查导入棋谱；切换到其他局面可继续使用。',
    '引擎无法分析此局面，已停止重试。请修改局面或检查导入棋谱；切换到其他局面可继续使用。',
    'The engine rejected this position. Retries have stopped. Edit the position or check the imported game; other positions remain available.',
    'The engine rejected this position. Retries have stopped. Edit the position or check the imported game; other positions remain available.',
  ],
  engineGaveUp: [
    '引擎多次启动失败。',
    '引擎多次启动失败。',
    'The engine failed to start several times.',
    'The engine failed to start several times.',
  ],
  loadingStuck: [
    '加载时间有点长？',
    '加载时间有点长？',
    'Loading taking too long?',
    'Loading taking too long?',
  ],
  waitingForResource: [
    '资源加载中 请稍后',
    '资源加载中 请稍后',
    'Loading resources, please wait',
    'Loading resources, please wait',
  ],
  engineStatus: ['引擎状态', '引擎状态', 'Engine status', 'Engine status'],
  resourceStatus: ['资源状态', '资源状态', 'Resource status', 'Resource status'],
  ready: ['就绪', '就绪', 'Ready', 'Ready'],
  notReady: ['未就绪', '未就绪', 'Not ready', 'Not ready'],
} satisfies MessageRows

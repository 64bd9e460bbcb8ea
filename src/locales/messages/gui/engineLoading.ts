/*
 * Holds the messages about starting the engine and loading its resources: progress, advice when
 * loading seems stuck, settings lowered for lack of memory, and failures. Each row has its texts
 * in the order Simplified Chinese, Traditional Chinese, English, Vietnamese. A place in the row
 * decides the language, so two texts that change places would still fit the type but show up in
 * the wrong language.
 */
import type { MessageRows } from '@/locales/rows'

/**
 * The hash messages bring their unit along: `n` is a bare number of megabytes, and 64 gives "Hash
 * size has been lowered to 64 MB". The thread messages take a bare count. The `memClamp` rows
 * speak of a setting that was cut for lack of memory, the `sentinelKill` rows of one that was
 * lowered because the page crashed last time, so they can't stand in for each other. `qqGroupInfo`
 * ends in a colon, with a space after it in English and Vietnamese, because an address or a name
 * is to follow. The languages send users to different places, so what follows has to suit the
 * language.
 */
export const engineLoading = {
  engineIsLoading: ['引擎加载中', '引擎載入中', 'Engine is loading', 'Đang tải engine'],
  pleaseWait: [
    '首次加载速度可能较慢，请耐心等待',
    '第一次載入可能較慢，請稍候',
    'The first load may take a while. Please wait.',
    'Lần tải đầu có thể hơi lâu. Vui lòng chờ.',
  ],
  progressStuck: [
    '进度长时间没变化？',
    '進度很久沒有變化？',
    'Progress stuck?',
    'Tiến độ đứng yên?',
  ],
  clickForReload: ['点我重新加载', '點這裡重新載入', 'Click to reload', 'Nhấn để tải lại'],
  qqGroupInfo: [
    '一直加载不了，请到QQ群反馈：',
    '一直無法載入，請到 QQ 群回報：',
    'If loading keeps failing, tell us on Discord: ',
    'Nếu vẫn không tải được, hãy báo cho chúng tôi tại nhóm: ',
  ],
  errorRef: ['错误码 {ref}', '錯誤碼 {ref}', 'Error code {ref}', 'Mã lỗi {ref}'],
  memClampThreads: [
    '内存不足，线程数已调整为 {n}',
    '記憶體不足，執行緒數已調整為 {n}',
    'Not enough memory, thread count adjusted to {n}',
    'Không đủ bộ nhớ, đã giảm số luồng xuống {n}',
  ],
  memClampHash: [
    '内存不足，置换表已调整为 {n} MB',
    '記憶體不足，置換表已調整為 {n} MB',
    'Not enough memory, hash size adjusted to {n} MB',
    'Không đủ bộ nhớ, đã giảm bộ nhớ của engine xuống {n} MB',
  ],
  sentinelKillHash: [
    '上次引擎内存占用过高导致页面崩溃，已自动将置换表调低到 {n} MB',
    '上次引擎佔用太多記憶體導致頁面當掉，已自動將置換表調低到 {n} MB',
    'The page crashed last time because the engine used too much memory. Hash size has been lowered to {n} MB.',
    'Lần trước trang bị treo vì engine dùng quá nhiều bộ nhớ. Đã giảm bộ nhớ của engine xuống {n} MB.',
  ],
  sentinelKillThreads: [
    '上次引擎内存占用过高导致页面崩溃，已自动将线程数调低到 {n}',
    '上次引擎佔用太多記憶體導致頁面當掉，已自動將執行緒數調低到 {n}',
    'The page crashed last time because the engine used too much memory. Thread count has been lowered to {n}.',
    'Lần trước trang bị treo vì engine dùng quá nhiều bộ nhớ. Đã giảm số luồng xuống {n}.',
  ],
  enginePositionRejected: [
    '引擎无法分析此局面，已停止重试。请修改局面或检查导入棋谱；切换到其他局面可继续使用。',
    '引擎無法分析此局面，已停止重試。請修改局面或檢查匯入的棋譜；切換到其他局面可繼續使用。',
    'The engine rejected this position. Retries have stopped. Edit the position or check the imported game; other positions remain available.',
    'Engine không phân tích được thế cờ này nên đã dừng. Hãy sửa thế cờ hoặc kiểm tra ván cờ đã nhập; các thế cờ khác vẫn dùng được.',
  ],
  engineGaveUp: [
    '引擎多次启动失败。',
    '引擎多次啟動失敗。',
    'The engine failed to start several times.',
    'Engine nhiều lần không khởi động được.',
  ],
  engineNeedsNetwork: [
    '没有网络，无法加载引擎。联网后会自动启动。',
    '沒有網路，無法載入引擎。連上網路後會自動啟動。',
    'The engine can’t be loaded without a network. It starts as soon as there is one.',
    'Không có mạng nên không tải được engine. Engine sẽ tự khởi động khi có mạng.',
  ],
  loadingStuck: [
    '加载时间有点长？',
    '載入時間有點久？',
    'Loading taking too long?',
    'Tải quá lâu?',
  ],
  waitingForResource: [
    '资源加载中 请稍后',
    '資源載入中，請稍候',
    'Loading resources, please wait',
    'Đang tải tài nguyên, vui lòng chờ',
  ],
  engineStatus: ['引擎状态', '引擎狀態', 'Engine status', 'Trạng thái engine'],
  resourceStatus: ['资源状态', '資源狀態', 'Resource status', 'Trạng thái tài nguyên'],
  ready: ['就绪', '就緒', 'Ready', 'Sẵn sàng'],
  notReady: ['未就绪', '未就緒', 'Not ready', 'Chưa sẵn sàng'],
} satisfies MessageRows

// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { showFailToast, showLoadingToast } from 'vant'
import { buildZip, type ZipContent } from '../../tests/support/buildZip'
import { handleArchiveFile } from './archiveFile'
import { useArchiveImportStore } from './archiveImport'

const closeLoading = vi.hoisted(() => vi.fn())
vi.mock('vant', async (importActual) => ({
  ...(await importActual<typeof import('vant')>()),
  showFailToast: vi.fn(),
  showLoadingToast: vi.fn(() => ({ close: closeLoading })),
}))

const games = [{ name: 'x/a.pgn', data: 'A' }, { name: 'b.txt' }]
const skin = { name: 'wood/board.png' }
const archive = (files: ZipContent[]) => new File([Uint8Array.from(buildZip(files))], 'games.zip')

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
})

/** Whatever happened, no message stays and the next archive may come. */
function expectClosed(): void {
  expect(closeLoading).toHaveBeenCalledTimes(vi.mocked(showLoadingToast).mock.calls.length)
  expect(useArchiveImportStore().busy).toBe(false)
}

it('hands on games with their folders, to whoever asked or to the import dialog', async () => {
  const onRecords = vi.fn()
  expect(await handleArchiveFile(archive(games), { onRecords })).toBe('records')
  const [[files]] = onRecords.mock.calls
  expect(files).toMatchObject([
    { name: 'a.pgn', directories: ['games', 'x'] },
    { name: 'b.txt', directories: ['games'] },
  ])
  expect(await (await files[0].read()).text()).toBe('A')

  const store = useArchiveImportStore()
  expect([store.mounted, store.recordEntries]).toEqual([false, null])
  await handleArchiveFile(archive(games))
  expect([store.mounted, store.recordEntries?.length]).toEqual([true, 2])
  expectClosed()
})

it('hands on archives in it that stayed closed, so that the import names them', async () => {
  const onRecords = vi.fn()
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  const closed = [{ name: 'x/more.rar', data: 'Rar!' }, { name: 'broken.zip' }]
  await handleArchiveFile(archive([...closed, { name: 'games/a.pgn' }]), { onRecords })
  const [[files]] = onRecords.mock.calls
  expect(files).toMatchObject([
    { name: 'a.pgn', directories: ['games'] },
    { name: 'more.rar', directories: ['games', 'x'], file: { size: 0 } },
    { name: 'broken.zip', directories: ['games'], file: { size: 0 } },
  ])
})

it('hands on the other games when one is damaged, and says so when all are', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const damaged = { name: 'b.pgn', data: 'B', size: 9 }
  const onRecords = vi.fn()
  await handleArchiveFile(archive([{ name: 'a.pgn', data: 'A' }, damaged]), { onRecords })
  const [[files]] = onRecords.mock.calls
  expect(files).toMatchObject([{ file: { size: 1 } }, { name: 'b.pgn', file: { size: 0 } }])

  expect(await handleArchiveFile(archive([damaged]), { onRecords })).toBeNull()
  expect(onRecords).toHaveBeenCalledOnce()
  expect(warn).toHaveBeenCalledOnce()
})

it.each(['skins', 'records', null] as const)('asks what to import of both: %s', async (answer) => {
  const store = useArchiveImportStore()
  const onSkins = vi.fn()
  const handled = handleArchiveFile(archive([...games, skin]), { onSkins })
  await vi.waitFor(() => expect(store.choice?.records).toBe(2))
  expect(await handleArchiveFile(archive(games))).toBeNull()

  store.answerChoice(answer)
  expect(await handled).toBe(answer)
  expect(store.choice).toBeNull()
  expect(store.recordEntries !== null).toBe(answer === 'records')
  expect(store.skinFiles?.map(({ path }) => path) ?? []).toEqual(
    answer === 'skins' ? ['games/x/a.pgn', 'games/b.txt', 'games/wood/board.png'] : [],
  )
  expect(onSkins).toHaveBeenCalledTimes(answer === 'skins' ? 1 : 0)
  expectClosed()
})

it('says why nothing was imported', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  expect(await handleArchiveFile(archive([{ name: 'a.doc' }]))).toBeNull()
  expect(showFailToast).toHaveBeenCalledWith('压缩包里没有找到棋谱或象棋皮肤')
  expect(await handleArchiveFile(new File(['Rar!\x1a\x07\x01\x00'], 'a.rar'))).toBeNull()
  expect(showFailToast).toHaveBeenCalledWith(expect.stringContaining('网页版不支持'))
  expect(warn).toHaveBeenCalledOnce()
  expectClosed()
})

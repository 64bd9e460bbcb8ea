/*
 * Runs the skin routes against the repository's real public folder, so these tests check the
 * shipped skins.json and its pictures as well as the code. Requests go straight to the Hono app,
 * without a port.
 */
import { existsSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { expect, test } from 'vitest'
import { skinRoutes } from './skinRoutes'

const publicFolder = fileURLToPath(new URL('../../public', import.meta.url))
const routes = skinRoutes(publicFolder)

async function ask(path: string, language = 'en-US') {
  const response = await routes.request(path, { headers: { 'Accept-Language': language } })
  return (await response.json()).data
}

test('offers the skins in the language of the browser, found by their words there', async () => {
  const all = await ask('/list?type=board&page=1&page_size=20')
  // The total is counted before the page is cut, so the two agree only while all board skins fit
  // on one page of 20.
  expect(all.total).toBe(all.items.length)
  expect(all.items[0]).toMatchObject({ name: 'default', title: 'Default board' })

  // The search is the percent-encoded 青石, which matches because titles are put into the request's
  // language before they are filtered.
  const found = await ask('/list?type=board&search=%E9%9D%92%E7%9F%B3', 'zh-CN,zh;q=0.9')
  expect(found.items).toMatchObject([{ name: 'slate', title: '青石' }])
  expect(await ask('/detail?type=board&name=slate')).toMatchObject({ title: 'Slate' })
})

test('sorts names as the language does', async () => {
  const { items } = await ask('/list?type=board&sort=title', 'zh-CN')
  const names = items.map(({ title }: { title: string }) => title)
  // By pinyin the order is hu, qing, zhi. Plain code point order would put 纸 first.
  expect(names.indexOf('胡桃木')).toBeLessThan(names.indexOf('青石'))
  expect(names.indexOf('青石')).toBeLessThan(names.indexOf('纸盘'))
})

test.each(['board', 'piece'])('every %s skin in the list has its pictures', async (type) => {
  const { items } = await ask(`/list?type=${type}`)
  // A skin that names no assets is checked by one picture alone.
  const usual = [type === 'board' ? 'board' : 'wk']
  const files = items.flatMap((skin: { base: string; assets?: string[]; ext: string }) =>
    (skin.assets ?? usual).map((name) => `${skin.base}${name}.${skin.ext}`),
  )
  expect(files.filter((file: string) => !existsSync(publicFolder + file))).toEqual([])
})

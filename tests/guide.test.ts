/*
 * Checks the guide against itself and against the app: contents match chapters, each address it
 * uses can be fetched, and the words it quotes from the screen exist there. The helpers below the
 * test are constants, which is fine because vitest runs a test only after its file has been
 * loaded.
 */
import { expect, test } from 'vitest'
import { catalogue } from '../src/locales/catalogue'
import type { MessageTexts } from '../src/locales/rows'
import { openPage, picture } from './support/app'

test('the guide has every chapter, picture, page and word that it names', async () => {
  const page = await openPage({ path: '/guide/', size: 'phone', locale: 'zh-CN' })
  const contents = page.getByRole('navigation').getByRole('link')
  const chapters = page.getByRole('article').getByRole('heading', { level: 2 })
  expect(await contents.allInnerTexts()).toEqual(await chapters.allInnerTexts())

  await contents.last().tap()
  // The jump may be animated, so the distance is polled until the chapter is near the top.
  await expect.poll(() => chapters.last().evaluate(distanceFromTop)).toBeLessThan(100)
  await picture(page, 'guide')

  expect(await page.evaluate(findMissing)).toEqual([])

  const screenTexts = textsIn(catalogue['zh-CN'])
  // Words in q elements are names from the screen. They have to match a text of the same language
  // exactly, or a renamed button would leave the guide outdated.
  const quoted = await page.locator('q').allInnerTexts()
  expect(quoted.filter((text) => !screenTexts.includes(text))).toEqual([])
})

/**
 * The texts are nested in groups, so this calls itself for each group and returns one flat list.
 */
const textsIn = (texts: MessageTexts): string[] =>
  Object.values(texts).flatMap((text) => (typeof text === 'string' ? text : textsIn(text)))

const distanceFromTop = (element: Element) => Math.abs(element.getBoundingClientRect().top)

/** Runs in the page. */
async function findMissing(): Promise<string[]> {
  // The function is sent to the page as source, so it can use nothing from this module.
  const addresses = [
    ...Array.from(document.images, ({ src }) => src),
    ...Array.from(document.querySelectorAll('source'), ({ srcset }) => srcset),
    ...Array.from(document.links, ({ href }) => href),
  ]
  const replies = await Promise.all(addresses.map((address) => fetch(address)))
  return addresses.filter((_, index) => !replies[index].ok)
}

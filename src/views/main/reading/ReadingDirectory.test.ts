// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { collectionReading, toReadingItem } from '@/stores/reading/readingContext'
import { showComponent } from '../../../../tests/support/showComponent'
import ReadingDirectory from './ReadingDirectory.vue'

test('a long list finds its games by their players, too', async () => {
  // Only index 6 has Lin Yue, and its title is "Round 7". No title contains "lin", so a search of
  // titles alone would find nothing.
  const records = Array.from({ length: 20 }, (_, index) => ({
    id: `${index}`,
    title: `Round ${index + 1}`,
    kind: 'game',
    red_player: index === 6 ? 'Lin Yue' : 'Hu',
  }))
  const context = collectionReading({ title: 'Cup' }, records.map(toReadingItem))
  showComponent(ReadingDirectory, { show: true, context })
  const search = document.querySelector('input')
  if (!search) throw new Error('No search')
  search.value = 'lin'
  // Setting the value from code fires no event, so the component learns of it only through this
  // one. The list is redrawn by the next tick.
  search.dispatchEvent(new Event('input'))
  await nextTick()
  const found = [...document.querySelectorAll('li .item .cut')].map((row) => row.textContent)
  expect(found).toEqual(['Round 7'])
})

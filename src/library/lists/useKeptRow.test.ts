// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { h, nextTick, ref, useTemplateRef } from 'vue'
import { showComponent } from '../../../tests/support/showComponent'
import { useKeptRow } from './useKeptRow'

const items = ref<string[]>([])

const List = {
  setup() {
    useKeptRow(useTemplateRef('rows'), () => items.value)
    return () => [
      h(
        'ul',
        { ref: 'rows' },
        items.value.map((name) => h('li', { key: name }, h('button', name))),
      ),
      h('input'),
    ]
  },
}

async function show(names: string) {
  items.value = names.split('')
  await nextTick()
  // The focus may wait for the next picture.
  await new Promise((resolve) => setTimeout(resolve, 300))
  return document.activeElement?.textContent
}

it('gives the focus on from a row that goes, and only once', async () => {
  items.value = ['a', 'b', 'c']
  const { find } = showComponent(List, {})
  find('button', 1).focus()
  expect(await show('ac')).toBe('c')

  // Somebody looks for a game, and the list gets shorter and longer meanwhile.
  find('input').focus()
  await show('a')
  find('input').blur()
  const before = document.activeElement
  await show('abd')
  expect(document.activeElement).toBe(before)
})

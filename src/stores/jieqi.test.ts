// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it } from 'vitest'
import { jieqiMoveName } from '@/core/jieqi/squares'
import { useJieqiStore } from './jieqi'

const KEY = 'pikafish_jieqi'

/** The store as the next visit finds it. */
function reopen() {
  setActivePinia(createPinia())
  const store = useJieqiStore()
  store.restore()
  return store
}

/**
 * The start node carries no move and is dropped, so the list holds the moves alone.
 */
function pathOf({ game }: ReturnType<typeof useJieqiStore>) {
  return game?.path().flatMap(({ move }) => (move ? [jieqiMoveName(move)] : []))
}

beforeEach(() => localStorage.clear())

it('comes back at the move that was shown, with its engines', () => {
  const store = reopen()
  store.game?.play(54, 45)
  store.game?.play(27, 36)
  // Stepping back shows a3a4 again but leaves the reply in the tree. The restored game therefore
  // has a path of one move, and one child after it.
  store.game?.back()
  store.enginePlayBlack = true
  store.view = { pool: 'open' }
  store.flush()

  const restored = reopen()
  expect([pathOf(restored), restored.game?.current.children.length]).toEqual([['a3a4'], 1])
  expect(restored.game?.identities).toEqual(store.game?.identities)
  expect(restored).toMatchObject({ enginePlayBlack: true, view: { pool: 'open' } })
})

it('stands at the start when the way to the shown move is broken', () => {
  const store = reopen()
  store.game?.play(54, 45)
  store.flush()
  // The brackets in the pattern match the saved path alone, so the move in the tree stays as it
  // was. The root still has its one child while the path leads nowhere.
  localStorage.setItem(KEY, (localStorage.getItem(KEY) ?? '').replace('["a3a4"]', '["a3a9"]'))
  const restored = reopen()
  expect([pathOf(restored), restored.game?.root.children.length]).toEqual([[], 1])
})

it('begins a new game beside one that it cannot read', () => {
  // The node is an object, so the shape check passes and only building the game from it fails.
  localStorage.setItem(KEY, '{"node":{"fen":"9/9 w"}}')
  const store = reopen()
  store.flush()
  expect(localStorage.getItem('pikafish_jieqi_unreadable')).toBe('{"node":{"fen":"9/9 w"}}')
  expect(store.game?.current.children).toEqual([])
})

import { createPinia, setActivePinia } from 'pinia'
import { onTestFinished } from 'vitest'
import { type Component, createApp, h, nextTick, shallowReactive } from 'vue'
import { i18n } from '@/locales'
import { installControls } from '@/ui/controls'
import { addTapRoot, installTapDirectives } from '@/ui/taps/tap'

/**
 * Shows a component in the test's page, with the application's texts, stores and taps. Properties and
 * listeners (`onSelect`) may change afterwards.
 */
export function showComponent<Props extends object>(component: Component, given: Props) {
  const props = shallowReactive(given)
  const { body } = document
  const host = body.appendChild(document.createElement('div'))
  addTapRoot(body)
  const pinia = createPinia()
  setActivePinia(pinia)
  const app = createApp(() => h(component, props))
  app.use(pinia).use(i18n).use(installTapDirectives).use(installControls).mount(host)
  onTestFinished(() => {
    app.unmount()
    host.remove()
  })

  /** Popups stand outside of the host. */
  const find = (selector: string, index = 0) => {
    const element = body.querySelectorAll<HTMLElement>(selector)[index]
    if (!element) throw new Error(`no ${selector}`)
    return element
  }
  /** What stands under a selector, with a blank between the parts. */
  const texts = (selector: string) => [...body.querySelectorAll(selector)].map(textOf)
  async function update(changed: Partial<Props>) {
    Object.assign(props, changed)
    await nextTick()
  }
  return { host, find, texts, update }
}

function textOf(element: Element): string {
  const parts = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const words: string[] = []
  while (parts.nextNode()) words.push(parts.currentNode.textContent?.trim() ?? '')
  return words.filter(Boolean).join(' ')
}

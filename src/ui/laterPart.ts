import { type AsyncComponentLoader, type Component, defineAsyncComponent } from 'vue'

let isPrepared = false
const waiting: (() => void)[] = []

/**
 * An asynchronous component that a tap opens. One that is mounted for the first time comes a frame late, even if its
 * file is there; after `prepareParts` it comes with the frame that answers the tap.
 */
export function laterPart<Part extends Component>(load: AsyncComponentLoader<Part>): Part {
  const part = defineAsyncComponent(load)
  const prepare: unknown = Reflect.get(part, '__asyncLoader')
  if (typeof prepare !== 'function') return part
  if (isPrepared) prepare()
  else waiting.push(() => prepare())
  return part
}

/** The files of all parts must have run already. */
export function prepareParts(): void {
  isPrepared = true
  for (const prepare of waiting.splice(0)) prepare()
}

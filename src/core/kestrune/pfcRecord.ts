import { isMoveText } from '@/core/board/moves'
import type { PlainMoveNode } from '@/core/types'
import { trustedFen } from './positionText'

/** A record of nested elements "n": the outer one is the start position, every other one a move. */
export interface PfcRecord {
  /** Of the outer element: the information stands there. */
  attributes: ReadonlyMap<string, string>
  root: PlainMoveNode
}

const characters = new Map([
  ['quot', '"'],
  ['apos', "'"],
  ['amp', '&'],
  ['lt', '<'],
  ['gt', '>'],
])

export function hasPfcElement(text: string): boolean {
  return /<n[\s/>]/i.test(text)
}

/**
 * Reads the record as far as it goes. The text is foreign, so no page parser gets it, and workers
 * have none.
 */
export function readPfc(text: string): PfcRecord | null {
  const tag = /<(\/?)n(?=[\s/>])/gi
  const open: PlainMoveNode[] = []
  let record: PfcRecord | null = null
  for (let match = tag.exec(text); match; match = tag.exec(text)) {
    if (match[1]) {
      open.pop()
    } else {
      const { attributes, end, isEmpty } = readAttributes(text, tag.lastIndex)
      tag.lastIndex = end
      const node = toNode(attributes, open.at(-1))
      record ??= { attributes, root: node }
      if (!isEmpty) open.push(node)
    }
    const isComplete = record !== null && open.length === 0
    if (isComplete) break
  }
  return record
}

function toNode(attributes: ReadonlyMap<string, string>, parent?: PlainMoveNode): PlainMoveNode {
  const text = attributes.get('m') ?? ''
  const node = { comment: attributes.get('c') ?? '', next: [], defaultIndex: 0 }
  if (!parent) return { fen: trustedFen(text), ...node }

  const child = { move: text, ...node }
  // What names no move stays out of the tree, and its continuations with it.
  if (isMoveText(text)) {
    if (attributes.get('default')) parent.defaultIndex = parent.next.length
    parent.next.push(child)
  }
  return child
}

function readAttributes(text: string, start: number) {
  const attribute = /\s*([^\s"'<>/=]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'))?/y
  const attributes = new Map<string, string>()
  let end = start
  for (;;) {
    attribute.lastIndex = end
    const match = attribute.exec(text)
    if (!match) break
    attributes.set(match[1].toLowerCase(), decode(match[2] ?? match[3] ?? ''))
    end = attribute.lastIndex
  }
  const closing = /\s*(\/?)>/y
  closing.lastIndex = end
  return { attributes, end, isEmpty: closing.exec(text)?.[1] === '/' }
}

function decode(value: string): string {
  return value.replace(
    /&(?:#(\d{1,7})|#x([\da-f]{1,6})|([a-z]{2,4}));/gi,
    (whole: string, decimal?: string, hex?: string, name?: string) => {
      if (name) return characters.get(name) ?? whole
      const code = hex ? Number.parseInt(hex, 16) : Number(decimal)
      return code <= 0x10ffff ? String.fromCodePoint(code) : whole
    },
  )
}

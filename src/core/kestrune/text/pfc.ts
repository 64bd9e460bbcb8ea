/*
 * Reads a record of nested "n" elements into a move tree and game information, writes both back,
 * and mirrors a written record. Reading goes through readPfc, which keeps a stack of open elements
 * so that each move is attached to the element around it. Writing also works with a stack of its
 * own instead of recursion, because every move nests one level deeper than the last. The outer
 * element differs from the others in both directions: its "m" is a position, not a move.
 */
import { isMoveText } from '@/core/board/moves'
import { checkMoveCount } from '@/core/tree/gameSize'
import { defaultChild } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import { collectInfo, info as fields, type KestruneInfo } from '../info'
import { turnFen, turnMove } from '../position/mirror'
import { defaultFen, trustedFen } from '../position/position'

export function dataToNode_PFC(text: string): PlainMoveNode | null {
  return readPfc(text)?.root ?? null
}

export function dataToInfo_PFC(text: string): KestruneInfo {
  const attributes = readPfc(text)?.attributes
  // The plain key wins over its translated name; an empty value counts as missing and lets the
  // second look-up happen.
  return collectInfo((key) => attributes?.get(key) || attributes?.get(attributeName(key)))
}

export function nodeToData_PFC(
  root: PlainMoveNode,
  info: KestruneInfo,
  win: string,
  mirrored = false,
): string {
  const fen = root.fen ?? defaultFen
  const attributes = [
    ['version', '2'],
    ['win', win],
    ['m', mirrored ? turnFen(fen) : fen],
    ['c', root.comment],
    ...Object.entries(info).map(([key, value]) => [attributeName(key), value]),
  ]
  const declaration = '<?xml version="1.0" encoding="utf-8"?>'
  return declaration + writeElements(root, attributes, mirrored)
}

/** Mirrors the files of a written record: its position, then its moves. */
export function turn_PFC(text: string): string {
  // The first "m" belongs to the outer element and holds the position. Text in a written comment
  // can't be mistaken for one, as escape has turned its quotes into &quot;.
  let isStart = true
  return text.replace(/( m=")([^"]*)/g, (_, opening: string, value: string) => {
    const turned = isStart ? turnFen(value) : turnMove(value)
    isStart = false
    return opening + turned
  })
}

type Attributes = readonly (readonly string[])[]

function writeElements(root: PlainMoveNode, rootAttributes: Attributes, mirrored: boolean): string {
  const written: string[] = []
  const pending: (string | { node: PlainMoveNode; attributes: Attributes })[] = [
    { node: root, attributes: rootAttributes },
  ]
  for (let item = pending.pop(); item !== undefined; item = pending.pop()) {
    if (typeof item === 'string') {
      written.push(item)
      continue
    }
    const { node, attributes } = item
    const start = `<n${attributes.map(([name, value]) => ` ${name}="${escape(value)}"`).join('')}`
    if (node.next.length === 0) {
      written.push(`${start} />`)
      continue
    }
    written.push(`${start}>`)
    // Pushed before the children, so it comes off the stack after all of them. With children A and
    // B the stack holds the end tag, B, A: A is written with its whole subtree, then B, then the
    // end tag.
    pending.push('</n>')
    const main = defaultChild(node)
    for (const child of node.next.toReversed()) {
      pending.push({ node: child, attributes: moveAttributes(child, child === main, mirrored) })
    }
  }
  return written.join('')
}

function moveAttributes(node: PlainMoveNode, isDefault: boolean, mirrored: boolean): Attributes {
  const move = node.move ?? ''
  const attributes = [
    ['m', mirrored ? turnMove(move) : move],
    ['c', node.comment],
  ]
  // Left out rather than written as "false", since toNode takes any value that isn't empty for a
  // yes.
  return isDefault ? [...attributes, ['default', 'true']] : attributes
}

function attributeName(key: string): string {
  return fields.pfc[key] ?? key
}

/** Line ends too: markup readers take a bare one in an attribute for a blank. */
function escape(value: string): string {
  // The ampersand has to come first, or the ones added by the later steps would be escaped again
  // and a quote would end up as &amp;quot;.
  return value
    .replaceAll('&', '&amp;')
    .replaceAll('"', '&quot;')
    .replaceAll('<', '&lt;')
    .replaceAll('\n', '&#10;')
    .replaceAll('\r', '&#13;')
}

/** A record of nested elements "n": the outer one is the start position, every other one a move. */
interface PfcRecord {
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

/**
 * Reads the record as far as it goes. The text is foreign, so no page parser gets it, and workers
 * have none.
 */
function readPfc(text: string): PfcRecord | null {
  const tag = /<(\/?)n(?=[\s/>])/gi
  const open: PlainMoveNode[] = []
  let record: PfcRecord | null = null
  let count = 0
  for (let match = tag.exec(text); match; match = tag.exec(text)) {
    if (match[1]) {
      open.pop()
    } else {
      const { attributes, end, isEmpty } = readAttributes(text, tag.lastIndex)
      // Goes on behind the attributes, so that "<n " inside a quoted comment isn't read as an
      // element.
      tag.lastIndex = end
      // Passes the count before raising it: the outer element is 0, the first move 1. Elements
      // that name no move count as well.
      checkMoveCount(count++)
      const node = toNode(attributes, open.at(-1))
      record ??= { attributes, root: node }
      // An empty element has no end tag to pop it; on the stack it would become the parent of its
      // siblings.
      if (!isEmpty) open.push(node)
    }
    // The end of the outer element ends the reading, whatever follows. If the text breaks off
    // earlier, the loop runs out and what was read so far is returned.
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
    // Has to stand before the push: the present length is the index that the child is about to
    // get. If several are marked, the last one wins.
    if (attributes.get('default')) parent.defaultIndex = parent.next.length
    parent.next.push(child)
  }
  // Returned even when it was not attached, so that its end tag pops the right element and its
  // continuations gather under it, outside the tree.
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
    // Kept in a variable because a failed match sets lastIndex back to 0.
    end = attribute.lastIndex
  }
  const closing = /\s*(\/?)>/y
  closing.lastIndex = end
  return { attributes, end, isEmpty: closing.exec(text)?.[1] === '/' }
}

/**
 * Replaces in a single pass, so "&amp;lt;" becomes "&lt;" and not "<". Unknown names stay as they
 * are.
 */
function decode(value: string): string {
  return value.replace(
    /&(?:#(\d{1,7})|#x([\da-f]{1,6})|([a-z]{2,4}));/gi,
    (whole: string, decimal?: string, hex?: string, name?: string) => {
      if (name) return characters.get(name) ?? whole
      const code = hex ? Number.parseInt(hex, 16) : Number(decimal)
      // Seven decimal or six hex digits can exceed the last code point, for which fromCodePoint
      // would throw.
      return code <= 0x10ffff ? String.fromCodePoint(code) : whole
    },
  )
}

/*
 * Converts a move tree with its game information to and from PFC markup, in which each move is an
 * element nested in the one before it. Both readers go through readPfc and answer with null or
 * empty lookups when it yields nothing. The writer puts the start position, result and information
 * on the root element, then walks the tree, mirroring positions and moves on demand.
 */
import { defaultChild } from '@/core/tree/treeWalk'
import type { PlainMoveNode } from '@/core/types'
import { collectInfo } from './collectInfo'
import { info as fields, type KestruneInfo } from './info'
import { turnFen, turnMove } from './mirror'
import { readPfc } from './pfcRecord'
import { defaultFen } from './positionText'

export function dataToNode_PFC(text: string): PlainMoveNode | null {
  return readPfc(text)?.root ?? null
}

export function dataToInfo_PFC(text: string): KestruneInfo {
  const attributes = readPfc(text)?.attributes
  // An empty value under the key itself also falls through to the mapped name.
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
  let isStart = true
  // The first match must be the root's position, since all later ones are turned as moves. Quotes
  // in written values are escaped, so a comment can't contain a match.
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
  // Elements nest as deep as the game is long, so an explicit stack takes the place of recursion.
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
    // Pushed before the children, the closing tag is popped after all of them; pushing those in
    // reverse keeps their order.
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
  return isDefault ? [...attributes, ['default', 'true']] : attributes
}

function attributeName(key: string): string {
  return fields.pfc[key] ?? key
}

/** Line ends too: markup readers take a bare one in an attribute for a blank. */
function escape(value: string): string {
  // The ampersand goes first, or the &quot; made from a quote would turn into &amp;quot;.
  return value
    .replaceAll('&', '&amp;')
    .replaceAll('"', '&quot;')
    .replaceAll('<', '&lt;')
    .replaceAll('\n', '&#10;')
    .replaceAll('\r', '&#13;')
}

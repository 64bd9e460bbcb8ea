import type { PlainMoveNode } from '@/core/types'
import { fenIsB, trustedFen } from './position'

/** The position with its files mirrored. */
export function turnFen(fen: string): string {
  return changeBoard(fen, (board) => board.split('/').map(reverse).join('/'))
}

/** The position after a half turn of the board. */
export function roundFen(fen: string): string {
  return changeBoard(fen, reverse)
}

/** The position with the colours swapped and every piece left on its square. */
export function invertFen(fen: string): string {
  const fields = changeBoard(fen, (board) => board.replace(/[a-z]/gi, swapCase)).split(' ')
  fields[1] = fenIsB(trustedFen(fen)) ? 'w' : 'b'
  return fields.join(' ')
}

/** The move with its files mirrored: a with i, b with h … */
export function turnMove(move: string): string {
  return mirrorFile(move.charAt(0)) + move.charAt(1) + mirrorFile(move.charAt(2)) + move.charAt(3)
}

/** The move with its ranks mirrored. */
export function flipMove(move: string): string {
  return move.replace(/\d/g, (rank) => String(9 - Number(rank)))
}

/** The move after a half turn of the board. */
export function roundMove(move: string): string {
  return flipMove(turnMove(move))
}

function changeBoard(fen: string, change: (board: string) => string): string {
  const [board, ...fields] = trustedFen(fen).split(' ')
  const rest = fields.length > 1 ? fields : [...fields, '- - 0 1']
  return [change(board), ...rest].join(' ')
}

function reverse(text: string): string {
  return [...text].toReversed().join('')
}

function swapCase(letter: string): string {
  return letter > 'Z' ? letter.toUpperCase() : letter.toLowerCase()
}

function mirrorFile(letter: string): string {
  return letter && String.fromCharCode(202 - letter.charCodeAt(0))
}

/** A copy of a game with its files mirrored. */
export function mirrorTree(root: PlainMoveNode): PlainMoveNode {
  const top: PlainMoveNode = { ...root, fen: turnFen(root.fen ?? ''), next: [] }
  const pending: [PlainMoveNode, PlainMoveNode][] = [[root, top]]
  for (let pair = pending.pop(); pair; pair = pending.pop()) {
    const [node, copy] = pair
    copy.next = node.next.map((child) => {
      const childCopy = { ...child, move: child.move && turnMove(child.move), next: [] }
      pending.push([child, childCopy])
      return childCopy
    })
  }
  return top
}

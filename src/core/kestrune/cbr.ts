/*
 * Turns one CBR record into its info and its move tree, and a tree back into a record. Both
 * readers choose the layout by the version byte; the info comes from fixed text fields, the tree
 * from the position block and the move records behind it. Writing fills a head that ends just
 * where the records begin, then appends the records.
 */
import { ByteWriter } from '@/core/byteWriter'
import { readU16 } from '@/core/littleEndian'
import { writeMagic } from '@/core/magic'
import type { PlainMoveNode } from '@/core/types'
import { CBR_MAGIC, CBR_VERSION, cbrLayout, positionBlock, version2 } from './cbrLayout'
import { nameSquare1, nameSquare2, readCbrRecords, writeCbrRecords } from './cbrRecords'
import { readStr_CBR, writeStr_CBR } from './cbrText'
import { b2s } from './geometry'
import type { KestruneInfo } from './info'
import { mirrorTree } from './mirrorTree'
import { fenToSituation, n2f } from './position'
import { trustedFen } from './positionText'
import { readResult, resultCode } from './storedResult'
import { readStoredGame } from './storedTree'

export { readStr_CBR, writeStr_CBR }

export function binaryToInfo_CBR(bytes: Uint8Array): KestruneInfo {
  const layout = cbrLayout(bytes)
  if (!layout) return {}
  const info: KestruneInfo = {}
  for (const { key, offset, size } of layout.texts) {
    const text = readStr_CBR(bytes, offset, size)
    if (text) info[key] = text
  }
  // A known version sets the result even if all the texts are blank.
  return { ...info, result: readResult(bytes[layout.result]) }
}

/** Reads the tree as far as it goes; an unknown version and a file without a whole board give null. */
export function binaryToNode_CBR(bytes: Uint8Array): PlainMoveNode | null {
  const layout = cbrLayout(bytes)
  const block = bytes.subarray(layout?.position)
  if (!layout || block.length < positionBlock.boardEnd) return null

  const position = {
    board: Array.from(block.subarray(positionBlock.board, positionBlock.boardEnd), readPiece),
    isBlack: block[positionBlock.side] === 2,
    moveNumber: readU16(block, positionBlock.moveNumber),
  }
  // The versions number their squares differently, so the layout object itself decides which
  // naming the move records get.
  const nameSquare = layout === version2 ? nameSquare2 : nameSquare1
  const records = block.subarray(positionBlock.records)
  return readStoredGame(position, readCbrRecords(records, nameSquare))
}

/** Writes version 2. The format has no mark for the default child, which therefore comes first. */
export function nodeToBinary_CBR(
  root: PlainMoveNode,
  info: KestruneInfo = {},
  mirrored = false,
): Uint8Array<ArrayBuffer> {
  // Mirroring comes first because both the position and the moves below are taken from this tree;
  // turning just one would part them.
  const tree = mirrored ? mirrorTree(root) : root
  const head = new Uint8Array(version2.position + positionBlock.records)
  writeMagic(head, CBR_MAGIC)
  head[CBR_VERSION] = 2
  for (const { key, offset, size } of version2.texts) {
    // The last unit stays 0 and ends the text.
    writeStr_CBR(head, info[key] ?? '', offset, size - 2)
  }
  head[version2.result] = resultCode(info.result)
  writePosition(head.subarray(version2.position), trustedFen(tree.fen ?? ''))

  const out = new ByteWriter(head)
  writeCbrRecords(tree, out)
  return out.toBytes()
}

function readPiece(code: number): string {
  return n2f[code] ?? '*'
}

function writePosition(block: Uint8Array, fen: string): void {
  const cells = fenToSituation(fen)
  const [side, moveNumber] = cells
  block[positionBlock.side] = side
  // Low byte first: the array keeps only the low 8 bits, so move 300 is stored as 44 and 1.
  block[positionBlock.moveNumber] = moveNumber
  block[positionBlock.moveNumber + 1] = moveNumber >> 8
  for (const [index, cell] of b2s.entries()) {
    const piece = cells[cell]
    // Values of 0 and 1 both become 0; higher ones are stored as they are and looked up in n2f
    // when read.
    block[positionBlock.board + index] = piece > 1 ? piece : 0
  }
  block.fill(0xff, positionBlock.boardEnd, positionBlock.records)
}

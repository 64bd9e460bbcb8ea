/*
 * Finds the function for an operation's name and calls it with the arguments given, so that worker
 * and page share one table.
 */
import { addPieceShadow } from './bakedShadow'
import { processBoardImage } from './boardImage'
import type { OperationArguments, OperationName, OperationResult } from './skinImageOperations'
import { processSpriteSheet, processSquareImage } from './squareImage'
import { makeThumbnail } from './thumbnail'
import { canEncodeWebp, imageSize, pieceDiscOfBlob, reencode } from './wholeImage'

/** Runs in a worker as well as on the page. */

const operations: {
  /**
   * The mapped type demands an entry with the right signature for each operation name.
   */
  [Name in OperationName]: (...args: OperationArguments<Name>) => Promise<OperationResult<Name>>
} = {
  canEncodeWebp,
  processSquareImage,
  processSpriteSheet,
  processBoardImage,
  makeThumbnail,
  reencode,
  imageSize,
  pieceDiscOfBlob,
  addPieceShadow,
}

export async function runOperation<Name extends OperationName>(
  name: Name,
  args: OperationArguments<Name>,
): Promise<OperationResult<Name>> {
  // Types don't hold for names that arrive in a message. `hasOwn` also keeps inherited ones such
  // as `toString` from being called.
  if (!Object.hasOwn(operations, name)) throw new Error(`unknown op ${name}`)
  return operations[name](...args)
}

/*
 * Answers requests for image work inside a worker: runs the named operation and posts back its
 * result or an error text under the same id.
 */
import '@/core/olderBrowsers'
import { errorMessage } from '@/core/errorMessage'
import { runOperation } from './runOperation'
import type { OperationArguments, OperationName, OperationResult } from './skinImageOperations'

export interface ImageRequest<Name extends OperationName = OperationName> {
  id: number
  op: Name
  args: OperationArguments<Name>
}

export type ImageReply = { id: number } & (
  | { result: OperationResult<OperationName> }
  | { error: string }
)

// The listener doesn't wait for earlier requests, so replies may come in another order; the id
// tells them apart.
self.addEventListener('message', async ({ data }: MessageEvent<ImageRequest>) => {
  postMessage(await answer(data))
})

async function answer<Name extends OperationName>({
  id,
  op,
  args,
}: ImageRequest<Name>): Promise<ImageReply> {
  try {
    return { id, result: await runOperation(op, args) }
  } catch (error) {
    return { id, error: errorMessage(error) }
  }
}

import { translate } from '@/locales'
import { HttpError, type HttpResponse } from '../httpRequest'
import { type ServerReply, isServerReply } from '../serverReply'
import { LibraryError } from './libraryError'

type Request<Data> = Promise<HttpResponse<ServerReply<Data>>>

/**
 * What the server hands over. When it refuses, the error carries its words for the user, and the
 * fallback where it has none.
 */
export async function apiData<Data>(request: Request<Data>, fallback = operationFailed()) {
  const data = await askServer(request, fallback)
  if (data === null) throw new LibraryError('', { fallback })
  return data
}

/** For requests that the server only confirms. */
export async function apiDone(request: Request<unknown>): Promise<void> {
  await askServer(request, operationFailed())
}

async function askServer<Data>(request: Request<Data>, fallback: string): Promise<Data | null> {
  const { data: reply } = await request.catch(wordFailure)
  if (reply.code !== 0) throw new LibraryError(reply.msg, { fallback })
  return reply.data
}

function wordFailure(error: unknown): never {
  if (!(error instanceof HttpError)) throw error
  const { response } = error
  const reply = isServerReply(response?.data) ? response.data : null
  const text = response ? reply?.msg || operationFailed() : translate('gui.cloud.networkError')
  throw new LibraryError(text, { cause: error })
}

const operationFailed = () => translate('records.opFailed')

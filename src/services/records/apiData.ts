import { translate } from '@/locales'
import { HttpError, type HttpResponse, isUnauthorized } from '../httpRequest'
import { type ServerReply, isServerReply } from '../serverReply'
import { failureText, LibraryError } from './libraryError'

type Request<Data> = Promise<HttpResponse<ServerReply<Data>>>

/**
 * Returns the data of a reply. If the server refuses, the error holds its words for the user, or the fallback if it
 * has none.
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
  throw new LibraryError(wordHttpError(error, operationFailed()), { cause: error })
}

/** The network is to blame only if there was no answer. */
function wordHttpError(error: HttpError, otherwise: string): string {
  const { response } = error
  if (isUnauthorized(error)) return translate('shellUi.sessionExpired')
  if (!response) return translate('gui.cloud.networkError')
  return (isServerReply(response.data) && response.data.msg) || otherwise
}

/** What to tell the user of a request that failed. */
export function requestFailureText(error: unknown, otherwise: string): string {
  return error instanceof HttpError
    ? wordHttpError(error, otherwise)
    : failureText(error, otherwise)
}

const operationFailed = () => translate('records.opFailed')

import { vi } from 'vitest'

type Answer = { status?: number; body?: unknown } | Error

/** A server in the place of the network: answers by path and keeps what it was asked. */
export function serve(answer: (path: string, token: string | null) => Answer | Promise<Answer>) {
  const requests: { path: string; token: string | null }[] = []
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    const token = new Headers(init.headers).get('Authorization')
    const path = url.replace('/api', '')
    requests.push({ path, token })
    const reply = await answer(path, token)
    if (reply instanceof Error) throw reply
    const { status = 200, body = { code: 0, msg: '', data: null } } = reply
    return new Response(JSON.stringify(body), { status })
  })
  const paths = () => requests.map(({ path }) => path)
  return { requests, paths }
}

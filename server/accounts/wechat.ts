import { isJsonObject } from '@/core/records/jsonValue'
import { Refusal } from '../http/reply'
import type { Settings } from '../settings'

type WechatKeys = NonNullable<Settings['wechat']>

/** The page that shows the code to scan. It sends the browser back with `code` and `state`. */
export function wechatSignInUrl({ appId }: WechatKeys, returnUrl: string, state: string): string {
  const query = new URLSearchParams({
    appid: appId,
    redirect_uri: returnUrl,
    response_type: 'code',
    scope: 'snsapi_login',
    state,
  })
  return `https://open.weixin.qq.com/connect/qrconnect?${query}#wechat_redirect`
}

/** The id of the person who allowed the sign-in; the wider one when the platform gives it. */
export async function readWechatId(
  { appId, appSecret }: WechatKeys,
  code: string,
): Promise<string> {
  const query = new URLSearchParams({
    appid: appId,
    secret: appSecret,
    code,
    grant_type: 'authorization_code',
  })
  const answer = await ask(`https://api.weixin.qq.com/sns/oauth2/access_token?${query}`)
  const id = isJsonObject(answer) ? (answer.unionid ?? answer.openid) : undefined
  if (typeof id !== 'string' || id === '') throw new Refusal('wechatFailed')
  return id
}

async function ask(url: string): Promise<unknown> {
  try {
    const reply = await fetch(url, { signal: AbortSignal.timeout(10_000) })
    return await reply.json()
  } catch {
    throw new Refusal('wechatFailed')
  }
}

import type { Challenge } from 'altcha/types'
import { apiClient } from './apiClient'
import type { TokenReply } from './session'

/**
 * Where a tab keeps the state with which it has left for WeChat. What comes back must have the same, or
 * somebody could sign the user in as somebody else.
 */
export const WECHAT_STATE_KEY = 'wechat_oauth_state'

export interface AuthUser {
  id: string
  nickname?: string | null
  email?: string | null
  phone?: string | null
  avatar_url?: string | null
  has_password?: boolean
  /** A new password asks for the old one, unless this sign-in was made by a code a moment ago. */
  needs_old_password?: boolean
  has_wechat?: boolean
}

export interface LoginReply extends TokenReply {
  user: AuthUser
  /** The account still lacks a nickname and a password. */
  needs_setup?: boolean
}

/** Why no proof of work comes with a request; the server decides whether it goes on without. */
export type CaptchaFallback = 'unsupported' | 'load' | 'network' | 'timeout' | 'solve'

/** What a request brings to show that a person sent it; null while the server asks for nothing. */
export type CaptchaProof =
  | { payload: string; solveMs?: number; attempt: string }
  | { fallback: CaptchaFallback; attempt: string }
  | null

export type CaptchaScene = 'message' | 'account'

export interface CaptchaPolicy {
  mode: string
  provider: string
}

const LOGOUT_TIMEOUT_MS = 5_000

/** The account endpoints. Each answers the server's reply as it came. */
export const authApi = {
  loginPhone: (phone: string, code: string) =>
    apiClient.post<LoginReply>('/auth/sms/login', { phone, code }),
  loginPhonePassword: (phone: string, password: string, proof: CaptchaProof) =>
    apiClient.post<LoginReply>('/auth/phone/login', { phone, password, ...captchaFields(proof) }),
  loginEmailPassword: (email: string, password: string, proof: CaptchaProof) =>
    apiClient.post<LoginReply>('/auth/email/login', { email, password, ...captchaFields(proof) }),
  loginEmailCode: (email: string, code: string) =>
    apiClient.post<LoginReply>('/auth/email/code-login', { email, code }),
  getWechatUrl: () => apiClient.get<{ url: string; state: string }>('/auth/wechat/url'),
  loginWechat: (code: string) => apiClient.post<LoginReply>('/auth/wechat/callback', { code }),
  sendPhoneCode: (phone: string, proof: CaptchaProof) =>
    apiClient.post('/auth/sms/send', { phone, ...captchaFields(proof) }),
  sendEmailCode: (email: string, proof: CaptchaProof) =>
    apiClient.post('/auth/email/send-code', { email, ...captchaFields(proof) }),
  registerPhone: (phone: string, code: string, password: string, nickname: string) =>
    apiClient.post<LoginReply>('/auth/phone/register', { phone, code, password, nickname }),
  registerEmail: (email: string, code: string, password: string, nickname: string) =>
    apiClient.post<LoginReply>('/auth/email/register', { email, code, password, nickname }),
  setupProfile: (nickname: string, password: string) =>
    apiClient.post('/auth/setup-profile', { nickname, password }),
  captchaConfig: () => apiClient.get<CaptchaPolicy>('/auth/captcha/config'),
  captchaChallenge: (scene: CaptchaScene, signal: AbortSignal) =>
    apiClient.post<Challenge>('/auth/captcha/challenge', { scene }, { signal }),
  refreshToken: (token: string) =>
    apiClient.post<TokenReply>('/auth/refresh', { refresh_token: token }),
  logout: (token: string) =>
    apiClient.post('/auth/logout', { refresh_token: token }, { timeoutMs: LOGOUT_TIMEOUT_MS }),
  getMe: () => apiClient.get<AuthUser>('/users/me'),
}

function captchaFields(proof: CaptchaProof) {
  if (!proof) return {}
  const { attempt } = proof
  return 'payload' in proof
    ? { captcha_payload: proof.payload, captcha_attempt: attempt }
    : { captcha_fallback: proof.fallback, captcha_attempt: attempt }
}

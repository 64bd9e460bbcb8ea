import { storeToRefs } from 'pinia'
import { type CaptchaProof, type LoginReply, authApi } from '@/services/authApi'
import type { HttpResponse } from '@/services/httpRequest'
import type { ServerReply } from '@/services/serverReply'
import { useAuthStore } from './auth'
import { useLibraryHomeStore } from './libraryHome'

/** Every way to sign in, up and out. Each operation answers the server's reply; without one it rejects. */
export function useAuth() {
  const store = useAuthStore()
  const { isLoggedIn, user, needsSetup } = storeToRefs(store)

  async function signIn(
    request: Promise<HttpResponse<ServerReply<LoginReply>>>,
  ): Promise<ServerReply<LoginReply>> {
    const { data: reply } = await request
    if (reply.code === 0 && reply.data) store.applyLoginResponse(reply.data)
    return reply
  }

  async function setupProfile(nickname: string, password: string): Promise<ServerReply> {
    const { data: reply } = await authApi.setupProfile(nickname, password)
    if (reply.code === 0) store.needsSetup = false
    return reply
  }

  async function refreshUser(): Promise<void> {
    const { session } = store
    try {
      const { data: reply } = await authApi.getMe()
      if (reply.code === 0 && reply.data && store.session === session) store.setUser(reply.data)
    } catch {
      // The user shown stays as it was; the next visit asks again.
    }
  }

  /** Signs out here at once; the server hears of it when it can. */
  function logout(): void {
    const { refreshToken } = store
    store.signOut()
    useLibraryHomeStore().forget()
    if (refreshToken) authApi.logout(refreshToken).catch(() => {})
  }

  /** The server has deleted the account, and the session with it. */
  function endAccount(): void {
    store.endAccount()
    useLibraryHomeStore().forget()
  }

  return {
    isLoggedIn,
    user,
    needsSetup,
    loginPhone: (phone: string, code: string) => signIn(authApi.loginPhone(phone, code)),
    loginPhonePassword: (phone: string, password: string, proof: CaptchaProof) =>
      signIn(authApi.loginPhonePassword(phone, password, proof)),
    loginEmailPassword: (email: string, password: string, proof: CaptchaProof) =>
      signIn(authApi.loginEmailPassword(email, password, proof)),
    loginEmailCode: (email: string, code: string) => signIn(authApi.loginEmailCode(email, code)),
    loginWechat: (code: string) => signIn(authApi.loginWechat(code)),
    registerPhone: (phone: string, code: string, password: string, nickname: string) =>
      signIn(authApi.registerPhone(phone, code, password, nickname)),
    registerEmail: (email: string, code: string, password: string, nickname: string) =>
      signIn(authApi.registerEmail(email, code, password, nickname)),
    setupProfile,
    refreshUser,
    logout,
    endAccount,
  }
}

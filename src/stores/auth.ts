import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { isJsonObject } from '@/core/records/jsonValue'
import type { AuthUser, LoginReply } from '@/services/authApi'
import {
  readStoredJson,
  readStoredText,
  removeStored,
  watchOtherPages,
  writeStoredJson,
  writeStoredText,
} from '@/services/keyValueStorage'
import { forgetSavedGames, holdGamesOf } from '@/services/keptBoards'
import { type TokenReply, provideSession } from '@/services/session'

const ACCESS_TOKEN_KEY = 'access_token'
const REFRESH_TOKEN_KEY = 'refresh_token'
const USER_KEY = 'user_info'
const SIGNED_OUT_KEY = 'signed_out_user'
const DELETED_KEY = 'deleted_user'

/** The signed-in user and the tokens of the session, kept over reloads. */
export const useAuthStore = defineStore('auth', () => {
  const user = ref<AuthUser | null>(readStoredUser())
  if (!user.value) removeStored(USER_KEY)
  const accessToken = ref(readStoredText(ACCESS_TOKEN_KEY) || null)
  const refreshToken = ref(readStoredText(REFRESH_TOKEN_KEY) || null)
  const needsSetup = ref(false)
  const isLoggedIn = computed(() => accessToken.value !== null)
  /** Rises with every sign-in and sign-out. Compare it before and after you wait for the server. */
  const session = ref(0)

  /** The user who signed out last, in any tab. It doesn't change when a session only expires. */
  const signedOut = ref(readStoredText(SIGNED_OUT_KEY))
  const deletedIds = ref(readStoredText(DELETED_KEY))
  /** The users whose accounts were deleted in this browser. */
  const deleted = computed(() => deletedIds.value?.split(' ') ?? [])

  /** Whether somebody else has left something here. Who isn't signed in may be anybody. */
  const isOthers = (owner: unknown) =>
    typeof owner === 'string' && user.value !== null && user.value.id !== owner

  /** Answers whether the browser keeps the session for other pages and later visits. */
  function persist(): boolean {
    if (accessToken.value === null) {
      for (const key of [ACCESS_TOKEN_KEY, REFRESH_TOKEN_KEY, USER_KEY]) removeStored(key)
      return true
    }
    return (
      writeStoredText(ACCESS_TOKEN_KEY, accessToken.value) &&
      writeStoredText(REFRESH_TOKEN_KEY, refreshToken.value ?? '') &&
      writeStoredJson(USER_KEY, user.value)
    )
  }

  function setTokens(tokens: TokenReply): void {
    accessToken.value = tokens.access_token
    if (tokens.refresh_token) refreshToken.value = tokens.refresh_token
    persist()
  }

  function setUser(current: AuthUser): void {
    user.value = current
    persist()
  }

  function applyLoginResponse(reply: LoginReply): void {
    session.value += 1
    accessToken.value = reply.access_token
    refreshToken.value = reply.refresh_token ?? null
    user.value = reply.user
    if (signedOut.value === reply.user.id) removeStored(SIGNED_OUT_KEY)
    signedOut.value = readStoredText(SIGNED_OUT_KEY)
    needsSetup.value = Boolean(reply.needs_setup)
    persist()
  }

  function clear(): void {
    forget()
    persist()
  }

  /** For a user who wants to leave. Games that are safe in the account go from this device, too. */
  function signOut(): void {
    const id = user.value?.id
    clear()
    if (!id) return
    forgetSavedGames(id)
    writeStoredText(SIGNED_OUT_KEY, id)
    signedOut.value = id
  }

  /** For a user whose account is no more. The games on this device stay: nobody else has them now. */
  function endAccount(): void {
    const id = user.value?.id
    clear()
    if (!id) return
    holdGamesOf([id])
    const ids = [readStoredText(DELETED_KEY), id].filter(Boolean).join(' ')
    writeStoredText(DELETED_KEY, ids)
    deletedIds.value = ids
  }

  /** The server no longer knows this session. Another tab may have stored a newer one: that stays. */
  function expire(): void {
    const isStored = readStoredText(REFRESH_TOKEN_KEY) === (refreshToken.value ?? '')
    forget()
    if (isStored) persist()
  }

  function forget(): void {
    session.value += 1
    user.value = null
    accessToken.value = null
    refreshToken.value = null
    needsSetup.value = false
  }

  /** Takes over what another page has stored when it signed in or out, or renewed the token. */
  function follow(): void {
    const stored = readStoredText(REFRESH_TOKEN_KEY) || null
    if (stored !== refreshToken.value) {
      session.value += 1
      needsSetup.value = false
    }
    // Who was there before comes first, since the board asks whose game it has when somebody else signs in.
    signedOut.value = readStoredText(SIGNED_OUT_KEY)
    deletedIds.value = readStoredText(DELETED_KEY)
    refreshToken.value = stored
    accessToken.value = readStoredText(ACCESS_TOKEN_KEY) || null
    user.value = readStoredUser()
  }
  watchOtherPages(follow)
  provideSession({ accessToken, refreshToken, session, setTokens, expire })

  return {
    user,
    accessToken,
    refreshToken,
    needsSetup,
    isLoggedIn,
    isOthers,
    session,
    persist,
    setTokens,
    setUser,
    applyLoginResponse,
    clear,
    signedOut,
    signOut,
    deleted,
    endAccount,
    expire,
  }
})

function readStoredUser(): AuthUser | null {
  const stored = readStoredJson(USER_KEY)
  return isUser(stored) ? stored : null
}

function isUser(value: unknown): value is AuthUser {
  return isJsonObject(value)
}

import type { DeleteAccountRequest } from '@/services/usersApi'
import type { AuthUser } from '@/services/authApi'

/** "confirm" is for accounts that nothing can verify: they know only WeChat. */
export type VerificationMethod = DeleteAccountRequest['method']
export type OfferedMethod = Exclude<VerificationMethod, 'confirm'>

/** The ways in which this user can show that the account is theirs. */
export function verificationMethods(user: AuthUser | null): OfferedMethod[] {
  const methods: OfferedMethod[] = []
  if (user?.phone) methods.push('sms')
  if (user?.email) methods.push('email')
  if (user?.has_password) methods.push('password')
  return methods
}

export type DeletionCheck =
  | { request: DeleteAccountRequest; problem?: undefined }
  | { request?: undefined; problem: string }

/** The request for these entries, or the key of the text that says what is missing. */
export function deletionRequest(
  method: VerificationMethod,
  entered: { code: string; password: string },
): DeletionCheck {
  if (method === 'confirm') return { request: { method } }
  if (method === 'password') {
    const { password } = entered
    return password
      ? { request: { method, password } }
      : { problem: 'privacyUi.account.passwordRequired' }
  }
  const code = entered.code.trim()
  return code ? { request: { method, code } } : { problem: 'privacyUi.account.codeRequired' }
}

import { apiClient } from './apiClient'
import type { AuthUser } from './authApi'

/** The server deletes a large library step by step. */
const DELETION_TIMEOUT_MS = 60_000

/** How the owner of an account shows that it is theirs before it is deleted. */
export type DeleteAccountRequest = { refresh_token?: string } & (
  | { method: 'sms' | 'email'; code: string }
  | { method: 'password'; password: string }
  | { method: 'confirm' }
)

/** The signed-in user's own account. */
export const usersApi = {
  getMe: () => apiClient.get<AuthUser>('/users/me'),
  update: (fields: Record<string, unknown>) => apiClient.post('/users/update', fields),
  changeNickname: (nickname: string) => apiClient.post('/users/change-nickname', { nickname }),
  changePassword: (oldPassword: string, newPassword: string) =>
    apiClient.post('/users/change-password', {
      old_password: oldPassword,
      new_password: newPassword,
    }),
  uploadAvatar: (file: File) => {
    const form = new FormData()
    form.append('file', file)
    return apiClient.post('/users/avatar', form)
  },
  deleteAccount: (request: DeleteAccountRequest) =>
    apiClient.post('/users/delete-account', request, { timeoutMs: DELETION_TIMEOUT_MS }),
}

import { type AccountKind, SHORTEST_PASSWORD, accountKind } from '@/core/accountRules'

export interface LoginForm {
  mode: 'login' | 'register'
  /** Registering always takes a code and sets a password. */
  type: 'code' | 'password'
  account: string
  code: string
  password: string
  confirmation: string
  nickname: string
}

export function emptyLoginForm(): LoginForm {
  return {
    mode: 'login',
    type: 'code',
    account: '',
    code: '',
    password: '',
    confirmation: '',
    nickname: '',
  }
}

export type AccountCheck = { kind: AccountKind; account: string } | { kind: null; problem: string }

/** The account as it is sent, or the key of the text that says what is wrong with it. */
export function checkAccount({ account: text }: LoginForm): AccountCheck {
  const account = text.trim()
  if (!account) return { kind: null, problem: 'auth.accountRequired' }
  const kind = accountKind(account)
  return kind ? { kind, account } : { kind: null, problem: 'auth.accountInvalid' }
}

export function needsCode({ mode, type }: LoginForm): boolean {
  return mode === 'register' || type === 'code'
}

/** The key of the text for the first thing that is missing beside the account; null when nothing is. */
export function formProblem(form: LoginForm): string | null {
  const { mode, type, code, password, confirmation } = form
  if (needsCode(form) && !code.trim()) return 'auth.codeRequired'
  if ((mode === 'register' || type === 'password') && !password) return 'auth.passwordRequired'
  if (mode === 'login') return null
  if (password.length < SHORTEST_PASSWORD) return 'auth.passwordTooShort'
  return password === confirmation ? null : 'auth.passwordMismatch'
}

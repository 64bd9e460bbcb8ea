/*
 * Checks how the login form recognises accounts, which problem it names first, and how the page
 * picks its language.
 */
import { expect, it } from 'vitest'
import { checkAccount, emptyLoginForm, formProblem } from './loginForm'
import { loginPageLanguage } from './loginPageLanguage'

// Spaces around an account are forgiven, spaces within it are not. The third number fails by its
// first digit, the second by its length.
it.each([
  [' 13800138000 ', 'phone'],
  ['138001380001', null],
  ['23800138000', null],
  ['lin@example.com', 'email'],
  ['lin@example', null],
  ['lin@home@example.com', null],
  ['li n@example.com', null],
])('takes "%s" for %s', (account, kind) => {
  expect(checkAccount({ ...emptyLoginForm(), account }).kind).toBe(kind)
})

const register = {
  mode: 'register',
  code: '1',
  password: 'secret',
  confirmation: 'secret',
} as const
// The defaults are signing in by code. A one-letter password passes there, since length counts
// only when registering: five letters fail and six pass.
it.each([
  [{ code: ' ' }, 'auth.codeRequired'],
  [{ type: 'password' }, 'auth.passwordRequired'],
  [{ type: 'password', password: 'x' }, null],
  [{ ...register, password: 'short' }, 'auth.passwordTooShort'],
  [{ ...register, confirmation: 'Secret' }, 'auth.passwordMismatch'],
  [register, null],
] as const)('with %o the problem is %s', (entries, problem) => {
  expect(formProblem({ ...emptyLoginForm(), ...entries })).toBe(problem)
})

// An unsupported choice falls through to the browser's language, then to its part before the
// hyphen.
it.each([
  ['zh-TW', 'en-GB', 'zh-TW'],
  [null, 'zh-HK', 'zh-CN'],
  ['xx', 'de-AT', 'en-US'],
])('with "%s" chosen, a browser in %s gets the page in %s', (chosen, platform, language) => {
  expect(loginPageLanguage(chosen, platform)).toBe(language)
})

/*
 * Checks which ways of verification an account is offered, what each way needs before a request is
 * built, and how much of an address stays readable.
 */
import { expect, it } from 'vitest'
import { deletionRequest, verificationMethods } from './deletionRequest'
import { maskEmail, maskPhone } from './maskAddress'

it('offers what the account can be verified by', () => {
  // There is no email here, so that way is left out; the others keep the fixed order.
  const user = { id: '1', phone: '13800138000', has_password: true }
  expect(verificationMethods(user)).toEqual(['sms', 'password'])
  expect(verificationMethods({ id: '1', has_wechat: true })).toEqual([])
})

it('asks for what the method needs', () => {
  // The code arrives trimmed, and "confirm" ignores both entries.
  const entered = { code: ' 12 ', password: '' }
  expect(deletionRequest('email', entered).request).toEqual({ method: 'email', code: '12' })
  expect(deletionRequest('password', entered).problem).toBe('privacyUi.account.passwordRequired')
  expect(deletionRequest('confirm', entered).request).toEqual({ method: 'confirm' })
})

// Six digits are too few to mask. "lin" shows two letters, but "li" only one, so that some of the
// name stays hidden.
it.each([
  [maskPhone('13800138000'), '138****8000'],
  [maskPhone('123456'), '123456'],
  [maskEmail('lin@example.com'), 'li***@example.com'],
  [maskEmail('li@example.com'), 'l***@example.com'],
  [maskEmail('nobody'), 'nobody'],
])('shows %s', (shown, expected) => expect(shown).toBe(expected))

/*
 * Checks which account names pass as e-mail addresses: other scripts, plus signs and apostrophes
 * do, while characters that mail programs drop or read as others lead to null.
 */
import { expect, it } from 'vitest'
import { accountKind } from './accountRules'

it.each(["o'brien+chess@mail.example.org", '棋友@例子.中国', 'x_1@example.org'])(
  'takes %s for an e-mail address',
  (account) => expect(accountKind(account)).toBe('email'),
)

it.each([
  '(1)victim@example.org',
  'victim@example.org(1)',
  '"victim"@example.org',
  '<victim@example.org>',
  'victim@example.org.',
  'vic\u200btim@example.org',
  'victim@example\ufe0f.org',
  'victim@ｅxample.org',
])('refuses %s, which reaches the mailbox of another address', (account) =>
  expect(accountKind(account)).toBeNull(),
)

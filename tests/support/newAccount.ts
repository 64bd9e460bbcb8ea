/*
 * Ties the account helpers to the server and data folder that the test run provides, and signs in
 * through the login form.
 */
import type { Page } from 'playwright-core'
import { inject } from 'vitest'
import * as accounts from './createAccount'

export { newEmail, PASSWORD, type Account } from './createAccount'

/**
 * A function, so that `inject` runs at each call and not on import.
 */
const place = () => ({ appUrl: inject('appUrl'), dataFolder: inject('dataFolder') })

export const newAccount = () => accounts.createAccount(place())
export const readCode = (email: string) => accounts.readCode(email, place())

/** On the login page. */
export async function signInWithPassword(page: Page, email: string, password = accounts.PASSWORD) {
  await page.getByRole('radio', { name: 'Password' }).click()
  await page.getByLabel('Account').fill(email)
  await page.getByLabel('Password', { exact: true }).fill(password)
  await page.getByRole('button', { name: 'Sign in', exact: true }).click()
}

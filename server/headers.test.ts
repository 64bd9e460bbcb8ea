/*
 * Checks which browsers get the wider script permission, with versions on both sides of each
 * limit.
 */
import { expect, it } from 'vitest'
import { securityHeadersFor } from './headers'

const SAFARI = 'AppleWebKit/605.1.15 (KHTML, like Gecko)'
/**
 * The system's version is written with underscores, as in 15_8_3. It decides for browsers on the
 * phone, whatever version they give for themselves.
 */
const IPHONE = (system: string) => `Mozilla/5.0 (iPhone; CPU iPhone OS ${system} like Mac OS X)`
const MAC = `Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) ${SAFARI}`

it.each([
  ['Mozilla/5.0 (X11; Linux x86_64) Chrome/96.0.4664.45 Safari/537.36', true],
  ['Mozilla/5.0 (X11; Linux x86_64) Chrome/97.0.4692.71 Safari/537.36', false],
  ['Mozilla/5.0 (Linux; Android 9) Version/4.0 Chrome/97.0.4692.71 Mobile Safari/537.36', false],
  ['Mozilla/5.0 (Windows NT 10.0; rv:101.0) Gecko/20100101 Firefox/101.0', true],
  ['Mozilla/5.0 (Windows NT 10.0; rv:102.0) Gecko/20100101 Firefox/102.0', false],
  [`${MAC} Version/15.6.1 Safari/605.1.15`, true],
  [`${MAC} Version/16.0 Safari/605.1.15`, false],
  [`${IPHONE('15_8_3')} ${SAFARI} CriOS/120.0 Mobile/15E148 Safari/604.1`, true],
  [`${IPHONE('15_4')} ${SAFARI} Mobile/15E148 MicroMessenger/8.0.50`, true],
  [`${IPHONE('17_1')} ${SAFARI} Mobile/15E148 MicroMessenger/8.0.50`, false],
  ['curl/8.0', false],
  ['', false],
])('lets %s make code of text: %s', (userAgent, isAllowed) => {
  const policy = securityHeadersFor(userAgent)['Content-Security-Policy']
  // The opening quote matters: without it, 'wasm-unsafe-eval' in the narrower policy would match
  // as well.
  expect(policy.includes(" 'unsafe-eval'")).toBe(isAllowed)
})

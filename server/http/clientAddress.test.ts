/*
 * Sends forwarded headers through a small app and checks which address is read.
 */
import { Hono } from 'hono'
import { expect, it } from 'vitest'
import { addressReader } from './clientAddress'

// With two proxies the second entry from the end counts. The IPv6 case is filled up with zeros and
// cut to four groups.
it.each([
  [1, '203.0.113.9, 192.0.2.7', '192.0.2.7'],
  [2, '203.0.113.9, 192.0.2.7, 10.0.0.1', '192.0.2.7'],
  [1, '2001:db8::1:2:3:4', '2001:db8:0:0'],
])(
  'behind %i proxies "%s" is %s, whatever the client wrote before',
  async (proxies, sent, read) => {
    const app = new Hono().get('/', (c) => c.text(addressReader(proxies)(c)))
    const answer = await app.request('/', { headers: { 'X-Forwarded-For': sent } })
    expect(await answer.text()).toBe(read)
  },
)

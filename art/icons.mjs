import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { chromiumPath } from '../scripts/chromium.mjs'

/**
 * Draws the application's icons from icon.svg into public/: `node art/icons.mjs`. Maskable icons may
 * lose everything outside the inner four fifths, so their piece is smaller.
 */

const ICONS = [
  { file: 'manifest/icons/pwa-192x192.png', size: 192, zoom: 1.16, corner: 0.22 },
  { file: 'manifest/icons/pwa-512x512.png', size: 512, zoom: 1.16, corner: 0.22 },
  { file: 'manifest/icons/pwa-maskable-192x192.png', size: 192, zoom: 0.9, corner: 0 },
  { file: 'manifest/icons/pwa-maskable-512x512.png', size: 512, zoom: 0.9, corner: 0 },
]

const drawing = readFileSync(new URL('icon.svg', import.meta.url), 'utf8')
const output = new URL('../public/', import.meta.url)
mkdirSync(new URL('manifest/icons/', output), { recursive: true })

const browser = await chromium.launch({ executablePath: chromiumPath() })
const page = await browser.newPage()
for (const { file, size, zoom, corner } of ICONS) {
  writeFileSync(new URL(file, output), await draw(size, zoom, corner))
}
writeFileSync(new URL('favicon.ico', output), iconFile(await draw(32, 1.2, 0.22), 32))
await browser.close()

async function draw(size, zoom, corner) {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(`
    <style>
      body { margin: 0 }
      div { height: ${size}px; overflow: hidden; border-radius: ${size * corner}px; background: #cda06a }
      svg { display: block; overflow: visible; transform: scale(${zoom}) }
    </style>
    <div>${drawing}</div>`)
  return page.screenshot({ omitBackground: true })
}

/** An .ico file may hold a PNG picture as it is, behind a directory of one entry. */
function iconFile(png, size) {
  const head = Buffer.alloc(22)
  head.writeUInt16LE(1, 2)
  head.writeUInt16LE(1, 4)
  head.writeUInt8(size, 6)
  head.writeUInt8(size, 7)
  head.writeUInt16LE(1, 10)
  head.writeUInt16LE(32, 12)
  head.writeUInt32LE(png.length, 14)
  head.writeUInt32LE(head.length, 18)
  return Buffer.concat([head, png])
}

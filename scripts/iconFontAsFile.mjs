import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { root } from './root.mjs'

const FONT =
  /url\(data:font\/woff2;charset=utf-8;base64,([^)]+)\) format\("woff2"\),url\(\/\/[^)]*\) format\("woff"\)/

/**
 * The control kit has its icon font within its styles, where it holds up the first picture of every
 * page, and names another on a foreign host. This makes a file of it, which is fetched with the
 * first icon.
 * @returns {import('vite').Plugin}
 */
export function iconFontAsFile() {
  const file = join(root, '.cache/control-icons.woff2')
  return {
    name: 'icon-font-as-file',
    enforce: 'pre',
    transform: {
      filter: { id: /vant\/es\/icon\/index\.css/ },
      handler(css, id) {
        const [source, font] = FONT.exec(css) ?? []
        if (!source || !font) this.error('The control kit has its icon font elsewhere')
        mkdirSync(dirname(file), { recursive: true })
        writeFileSync(file, Buffer.from(font, 'base64'))
        return css.replace(source, `url(${relative(dirname(id), file)}) format("woff2")`)
      },
    },
  }
}

/**
 * The application asks for its first screen only once it runs itself. Nearly everybody opens the same
 * one, so this lets the entry page fetch it from the start.
 * @param {string} screen the end of the component's path
 * @returns {import('vite').Plugin}
 */
export function preloadFirstScreen(screen) {
  return {
    name: 'preload-first-screen',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { path, bundle = {} }) {
        if (path !== '/index.html') return []
        const isNew = (/** @type {string} */ file) => !html.includes(file)
        const { scripts, styles } = filesOf(screen, bundle)
        return [
          ...scripts.filter(isNew).map((file) => link(file, { rel: 'modulepreload' })),
          ...styles.filter(isNew).map((file) => link(file, { rel: 'preload', as: 'style' })),
        ]
      },
    },
  }
}

/**
 * The screen's own script, all that it imports, and their styles.
 * @param {string} screen
 * @param {import('vite').Rolldown.OutputBundle} bundle
 */
function filesOf(screen, bundle) {
  const own = Object.values(bundle).find(
    (file) => file.type === 'chunk' && file.facadeModuleId?.endsWith(screen),
  )
  if (!own) throw new Error(`The build has no script of its own for ${screen}`)
  const scripts = new Set([own.fileName])
  const styles = new Set()
  for (const name of scripts) {
    const chunk = bundle[name]
    if (chunk?.type !== 'chunk') continue
    for (const imported of chunk.imports) scripts.add(imported)
    for (const style of chunk.viteMetadata?.importedCss ?? []) styles.add(style)
  }
  return { scripts: [...scripts], styles: [...styles] }
}

/**
 * @param {string} file
 * @param {Record<string, string>} attributes
 * @returns {import('vite').HtmlTagDescriptor}
 */
function link(file, attributes) {
  return {
    tag: 'link',
    attrs: { ...attributes, crossorigin: true, href: `/${file}` },
    injectTo: 'head',
  }
}

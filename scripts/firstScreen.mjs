/**
 * The application asks for its first screen only once it runs itself. Nearly everybody opens the same
 * one, so this lets the entry page fetch it from the start. What comes after the board must not hold that up.
 * @param {{ first: string, after: string[] }} components the ends of their paths
 * @returns {import('vite').Plugin}
 */
export function preloadFirstScreen({ first, after }) {
  return {
    name: 'preload-first-screen',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { path, bundle = {} }) {
        if (path !== '/index.html') return []
        const known = filesOf(first, bundle)
        const isNew = (/** @type {string} */ file) => !html.includes(file)
        const isLater = (/** @type {string} */ file) =>
          isNew(file) && !known.scripts.includes(file) && !known.styles.includes(file)
        const later = after.map((component) => filesOf(component, bundle))
        const scripts = [...new Set(later.flatMap((files) => files.scripts))]
        const styles = [...new Set(later.flatMap((files) => files.styles))]
        return [
          ...preloads(known.scripts.filter(isNew), known.styles.filter(isNew)),
          ...preloads(scripts.filter(isLater), styles.filter(isLater), { fetchpriority: 'low' }),
        ]
      },
    },
  }
}

/**
 * The scripts of a page run once all that they import is there. This lets one module run ahead of the others, as soon
 * as it has come itself: it can ask for what they will need. It isn't "async", since browsers have such scripts wait
 * for the first frame.
 * @param {Record<string, string>} modules by page
 * @returns {import('vite').Plugin}
 */
export function runAhead(modules) {
  return {
    name: 'run-ahead',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { path, bundle = {} }) {
        const module = modules[path]
        if (!module) return []
        const src = `/${scriptOf(module, bundle).fileName}`
        const attrs = { type: 'module', crossorigin: true, src }
        return [{ tag: 'script', attrs, injectTo: 'head-prepend' }]
      },
    },
  }
}

/**
 * Names the files of screens that somebody will open later, for `src/app/laterParts.ts`.
 * @param {string[]} screens
 * @returns {import('vite').Plugin}
 */
export function nameLaterFiles(screens) {
  return {
    name: 'name-later-files',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { path, bundle = {} }) {
        if (path !== '/index.html') return []
        const files = screens
          .map((screen) => filesOf(screen, bundle))
          .flatMap(({ scripts, styles }) => [...scripts, ...styles])
          .filter((file) => !html.includes(file))
        const content = [...new Set(files)].map((file) => `/${file}`).join(' ')
        return [{ tag: 'meta', attrs: { name: 'later-files', content }, injectTo: 'head' }]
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
  const scripts = new Set([scriptOf(screen, bundle).fileName])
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
 * @param {string} module the end of its path
 * @param {import('vite').Rolldown.OutputBundle} bundle
 */
function scriptOf(module, bundle) {
  for (const file of Object.values(bundle)) {
    if (file.type === 'chunk' && file.moduleIds.some((id) => id.endsWith(module))) return file
  }
  throw new Error(`The build has no script of its own for ${module}`)
}

/**
 * @param {string[]} scripts
 * @param {string[]} styles
 * @param {Record<string, string>} [attributes]
 */
function preloads(scripts, styles, attributes = {}) {
  return [
    ...scripts.map((file) => link(file, { rel: 'modulepreload', ...attributes })),
    ...styles.map((file) => link(file, { rel: 'preload', as: 'style', ...attributes })),
  ]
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

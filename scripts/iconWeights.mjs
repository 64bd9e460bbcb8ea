import { readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'

/** An icon in a template, or a place for any, with the weight that it asks for. */
const WEIGHTED_ICON = /<(component|Ph\w+)\s(?:"[^"]*"|[^">])*?(?<=[\s:])weight="([^"]*)"/g
const WEIGHT = /\b(?:thin|light|regular|bold|fill|duotone)\b/g

/**
 * Every icon of the library comes in six weights, most of which nothing shows. This leaves out the
 * drawings that no template below the folder asks for.
 * @param {string} folder
 * @returns {import('vite').Plugin}
 */
export function usedIconWeights(folder) {
  /** @type {Map<string, Set<string>>} */
  const used = new Map()
  return {
    name: 'used-icon-weights',
    apply: 'build',
    buildStart() {
      for (const file of readdirSync(folder, { recursive: true, encoding: 'utf8' })) {
        if (!file.endsWith('.vue')) continue
        for (const [icon, weights] of weightedIcons(readFileSync(join(folder, file), 'utf8'))) {
          if (icon === 'component' || weights.length === 0) {
            this.error(`${file}: the weight of <${icon}> can't be read from the template`)
          }
          used.set(icon, new Set([...(used.get(icon) ?? []), ...weights]))
        }
      }
    },
    transform: {
      filter: { id: /@phosphor-icons\/vue\/dist\/icons\/\w+\.vue\.mjs$/ },
      handler(code, id) {
        const [, icon = ''] = /(\w+)\.vue\.mjs$/.exec(id) ?? []
        const missing = new Set(['regular', ...(used.get(icon) ?? [])])
        const cut = code.replace(/[\w$]+\.value === "(\w+)" \? \(.*?\)\) : /g, (branch, weight) =>
          missing.delete(weight) ? branch : '',
        )
        if (missing.size > 0) this.error(`${icon} has no drawing that is ${[...missing].join()}`)
        return cut
      },
    },
  }
}

/**
 * The icons that a component's template gives a weight, each with those that it can get.
 * @param {string} component
 * @returns {[icon: string, weights: string[]][]}
 */
export function weightedIcons(component) {
  return [...component.matchAll(WEIGHTED_ICON)].map(([, icon, value]) => [
    icon,
    value.match(WEIGHT) ?? [],
  ])
}

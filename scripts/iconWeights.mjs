/** Icons that are drawn in more than the regular weight. */
const FURTHER_WEIGHTS = new Map([
  ['PhBookmarkSimple', ['fill']],
  ['PhBooks', ['fill']],
  ['PhCheck', ['bold']],
  ['PhCpu', ['bold']],
])

/**
 * Every icon of the library comes in six weights, most of which nothing shows. This leaves out their
 * drawings; where such a weight is asked for after all, the regular one stands in.
 * @returns {import('vite').Plugin}
 */
export function usedIconWeights() {
  return {
    name: 'used-icon-weights',
    apply: 'build',
    transform: {
      filter: { id: /@phosphor-icons\/vue\/dist\/icons\/\w+\.vue\.mjs$/ },
      handler(code, id) {
        const [, icon = ''] = /(\w+)\.vue\.mjs$/.exec(id) ?? []
        const further = FURTHER_WEIGHTS.get(icon) ?? []
        return code.replace(
          /[\w$]+\.value === "(\w+)" \? (\(.*?\)\)) : /g,
          (branch, weight, drawing) => {
            if (weight === 'regular') return `true ? ${drawing} : `
            return further.includes(weight) ? branch : ''
          },
        )
      },
    },
  }
}

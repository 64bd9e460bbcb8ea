/**
 * Holds the library's version and date, and the banner that prints the version.
 */
export const version = '2.6.7'

export const timestamp = '2026-11-01'

export const chessList: readonly never[] = []

function banner(): string {
  return `Kestrune V${version} /#/kestrune © Qivora`
}

export { banner as toString }

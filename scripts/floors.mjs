import { readFileSync, readdirSync } from 'node:fs'
import { join, posix, sep } from 'node:path'
import ts from 'typescript'
import { root } from './root.mjs'

/** Holds the floors of the house: imports, types included, run from a floor to those below it. */

const FLOORS = [
  ['src/core'],
  ['src/ui', 'src/locales'],
  ['src/services'],
  ['src/stores'],
  ['src/board', 'src/engine'],
  ['src/analysis'],
  ['src/library'],
  ['src/views'],
  ['src/app'],
]

/** The rooms of the record library: each imports itself and those before it. */
const RECORD_ROOMS = ['position', 'rules', 'notation', 'text', 'binary']

/** The core runs in pages, workers, servers and tests alike, so it takes nothing that one lacks. */
const NOT_IN_CORE = /^(node:|vue|@vue|pinia|vant)/

const faults = ['src', 'server'].flatMap(sourceFiles).flatMap(faultsOf)
for (const fault of faults) console.error(fault)
process.exitCode = faults.length === 0 ? 0 : 1

/**
 * @param {string} folder
 * @returns {string[]}
 */
function sourceFiles(folder) {
  return readdirSync(join(root, folder), { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.(ts|vue)$/.test(file))
    .map((file) => posix.join(folder, file.split(sep).join('/')))
}

/** @param {string} file */
function faultsOf(file) {
  // A component's template isn't code; blanks in its place keep the line numbers.
  const text = readFileSync(join(root, file), 'utf8').replace(
    /^<template>.*^<\/template>/ms,
    (template) => template.replace(/[^\n]/g, ' '),
  )
  return ts
    .preProcessFile(text, true, true)
    .importedFiles.filter(({ fileName }) => !mayImport(file, fileName))
    .map(({ fileName, pos }) => {
      const line = text.slice(0, pos).split('\n').length
      return `${file}:${line} must not import ${fileName}`
    })
}

/**
 * @param {string} file
 * @param {string} imported
 */
function mayImport(file, imported) {
  const isTest = file.includes('.test.')
  const target = targetOf(file, imported)
  if (!target) return isTest || !file.startsWith('src/core/') || !NOT_IN_CORE.test(imported)
  if (isTest && target.startsWith('tests/support/')) return true
  if (file.startsWith('server/')) return /^(server|src\/core)\//.test(target)
  const room = recordRoomOf(file)
  if (room >= 0 && recordRoomOf(target) > room) return false
  return target.startsWith('src/') && floorOf(target) <= floorOf(file)
}

/**
 * The place of an imported file in the project; nothing for a package.
 * @param {string} file
 * @param {string} imported
 */
function targetOf(file, imported) {
  if (imported.startsWith('@/')) return posix.join('src', imported.slice(2))
  if (imported.startsWith('.')) return posix.join(posix.dirname(file), imported)
  return undefined
}

/** @param {string} path */
function floorOf(path) {
  return FLOORS.findIndex((rooms) => rooms.some((room) => path.startsWith(`${room}/`)))
}

/** @param {string} path */
function recordRoomOf(path) {
  return RECORD_ROOMS.findIndex((room) => path.startsWith(`src/core/kestrune/${room}/`))
}

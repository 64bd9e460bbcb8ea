import { kestruneInfoKeys } from './info'

/**
 * The record and notation library as one object. Each topic is a module whose exports are members,
 * written without `this`, so that callers may pass any of them around on its own. A new record
 * format is a new module and one more line here.
 */
export const Kestrune = {
  infoKeys: kestruneInfoKeys,
}

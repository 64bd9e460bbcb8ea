import type { Language } from '@/core/languages'
import { catalogue } from './catalogue'
import type { MessageTexts } from './rows'

/**
 * The texts that come with the scripts: all of them, except in a release. There the build puts each language into a
 * file of its own (`scripts/languageFiles.mjs`), and this module holds nothing but their addresses.
 */
export const includedTexts: Partial<Record<Language, MessageTexts>> = catalogue

export const languageFiles: Partial<Record<Language, string>> = {}

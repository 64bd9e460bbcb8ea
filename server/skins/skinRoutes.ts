import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Context, Hono } from 'hono'
import { type JsonObject, isJsonObject } from '@/core/records/jsonValue'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { languageOf } from '../http/wording'
import { readPage } from '../records/recordQuery'

const SKIN_TYPES = ['board', 'piece'] as const
type SkinType = (typeof SKIN_TYPES)[number]

const PAGE_SIZE = 20

type Compare = (a: JsonObject, b: JsonObject) => number

/** Without one of these the skins come in the order of the file. */
const SORTS: Readonly<Record<string, Compare>> = {
  title: (a, b) => textOf(a, 'title').localeCompare(textOf(b, 'title')),
  author: (a, b) => textOf(a, 'author').localeCompare(textOf(b, 'author')),
  created_at: (a, b) => textOf(b, 'created_at').localeCompare(textOf(a, 'created_at')),
}

/**
 * Offers the skins that are served beside the application. The file skins/skins.json lists them, as
 * {"board": [...], "piece": [...]}, each with name, title, description, author, ext, params, base,
 * assets and created_at. Title and description may be objects with a text for each language.
 */
export function skinRoutes(webFolder: string) {
  const routes = new Hono()

  routes.get('/list', async (c) => {
    const fields = Fields.ofQuery(c)
    const search = fields.text('search').trim().toLowerCase()
    const found = (await readSkins(webFolder, c)).filter((skin) =>
      ['title', 'author', 'description'].some((name) =>
        textOf(skin, name).toLowerCase().includes(search),
      ),
    )
    const sort = fields.text('sort')
    const sorted = Object.hasOwn(SORTS, sort) ? found.toSorted(SORTS[sort]) : found
    const { limit, offset } = readPage(fields, PAGE_SIZE)
    return success(c, { total: found.length, items: sorted.slice(offset, offset + limit) })
  })

  routes.get('/detail', async (c) => {
    const fields = Fields.ofQuery(c)
    const skins = await readSkins(webFolder, c)
    const skin = skins.find((candidate) => candidate.name === fields.text('name'))
    if (!skin) throw new Refusal()
    return success(c, skin)
  })

  return routes
}

async function readSkins(webFolder: string, c: Context): Promise<JsonObject[]> {
  const type: SkinType = Fields.ofQuery(c).oneOf('type', SKIN_TYPES) ?? 'board'
  const text = await readFile(join(webFolder, 'skins', 'skins.json'), 'utf8').catch(() => '{}')
  const lists: unknown = JSON.parse(text)
  const list = isJsonObject(lists) ? lists[type] : []
  if (!Array.isArray(list)) return []

  const language = languageOf(c.req.header('Accept-Language'))
  const worded = (value: unknown) => (isJsonObject(value) ? value[language] : value)
  return list.filter(isJsonObject).map((skin) => ({
    ...skin,
    title: worded(skin.title),
    description: worded(skin.description),
  }))
}

function textOf(skin: JsonObject, name: string): string {
  const value = skin[name]
  return typeof value === 'string' ? value : ''
}

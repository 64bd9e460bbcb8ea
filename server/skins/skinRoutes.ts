import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { type Context, Hono } from 'hono'
import { type JsonObject, isJsonObject, textOf } from '@/core/records/jsonValue'
import { Fields } from '../http/fields'
import { Refusal, success } from '../http/reply'
import { languageOf } from '../http/wording'
import { readPage } from '../records/recordQuery'

const SKIN_TYPES = ['board', 'piece'] as const
type SkinType = (typeof SKIN_TYPES)[number]

const PAGE_SIZE = 20

type Compare = (a: JsonObject, b: JsonObject) => number

/** Without a known sort the skins stay in the order of the file. */
function compareBy(sort: string, language: string): Compare {
  const { compare } = new Intl.Collator(language)
  if (sort === 'title' || sort === 'author') {
    return (a, b) => compare(textOf(a[sort]), textOf(b[sort]))
  }
  if (sort === 'created_at') return (a, b) => compare(textOf(b[sort]), textOf(a[sort]))
  return () => 0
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
        textOf(skin[name]).toLowerCase().includes(search),
      ),
    )
    const language = languageOf(c.req.header('Accept-Language'))
    const sorted = found.toSorted(compareBy(fields.text('sort'), language))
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

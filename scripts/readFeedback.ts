import { openEmbeddedDatabase } from '../server/database/embeddedDatabase'
import { openOutsideDatabase } from '../server/database/outsideDatabase'
import { sql } from '../server/database/sql'
import { readSettings } from '../server/settings'

/**
 * Prints what users wrote as feedback. It waits for the server's end: opened by two programs at once, an embedded
 * database would be lost with the next power cut.
 */

interface Feedback {
  created_at: Date
  contact: string
  text: string
}

const { databaseUrl, dataFolder } = readSettings()
const database = databaseUrl
  ? openOutsideDatabase(databaseUrl)
  : await openEmbeddedDatabase(dataFolder)
const messages = await database.rows<Feedback>(
  sql`SELECT created_at, contact, text FROM feedback ORDER BY created_at`,
)
for (const { created_at, contact, text } of messages) {
  console.log(`${created_at.toLocaleString()} ${contact}\n${text}\n`)
}
await database.close()

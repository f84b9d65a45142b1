import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Sql } from '@fendles/core/schema/sql'
import { notes } from '../core/schema/notes'
import { paths } from '../core/wire/paths'
import { openContext } from '../server/context'
import { exportedNote } from '../server/notes/actions/exportedNote'
import { openAccount } from '../server/people/accounts'
import { readSettings } from '../server/settings'
import { accountRows } from '../server/storage/accountRows'
import { startServerProcess } from '../server/trust/testServerProcess'
import { mediansInTurn } from './mediansInTurn'
import { reportRatio } from './reportRatio'
import { requireOk } from './requireOk'
import { insertLibrary } from './serverWithLibrary'
import { watchOthers } from './watchOthers'

// Exports a full library as Markdown, and measures how long the requests of another person take in the meantime.

const folder = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
const context = openContext({ ...readSettings({}), dataFolder: folder })
const { db, sessions } = context
const [owner, bystander] = ['nora', 'mia'].map((name) =>
  openAccount(context, { email: `${name}@example.test`, name, passwordHash: null }),
)
if (!owner || !bystander) throw new Error('Could not create the accounts.')
await insertLibrary(db, owner.userId, 'full')
// Cancel the server's background work on these new notes. Otherwise it would be measured too.
db.exec(
  Sql`DELETE FROM related_changes; DELETE FROM note_term_changes; DELETE FROM note_word_changes`,
)
const headersOf = async ({ userId }: typeof owner) => {
  const signedIn = await sessions.token(sessions.start(userId))
  return { authorization: `Bearer ${signedIn?.token}` }
}
const [ownerHeaders, bystanderHeaders] = [await headersOf(owner), await headersOf(bystander)]
const texts = accountRows(db, owner.userId)
  .where(notes, Sql`"deleted_at" IS NULL`)
  .map(({ title, content }) => ({ title, content }))
db.close()

// The server gets a process of its own, as in production.
const server = await startServerProcess(folder)
const longestWait = watchOthers({ url: server.url, headers: bystanderHeaders })
const times = await mediansInTurn(3, [
  async () => {
    const answer = await fetch(`${server.url}${paths.me.export}?format=markdown`, {
      headers: ownerHeaders,
    })
    let bytes = 0
    for await (const piece of requireOk(answer).body ?? []) bytes += piece.length
    if (bytes < texts.length) throw new Error('The archive is incomplete.')
  },
  async () => {
    for (const text of texts) exportedNote({ ...text, files: [], notes: {} })
  },
])
const waitMs = await longestWait()

const what = `exporting ${texts.length} notes as Markdown, against only generating their texts`
reportRatio(`${what} (goal: 1.5)`, times)
console.log(`the longest that another request took meanwhile: ${waitMs.toFixed(0)} ms (goal: 50)`)
await server.kill()
await rm(folder, { recursive: true })

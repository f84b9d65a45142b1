import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { isoNow } from '../core/dates/rowTime'
import { newId } from '../core/ids/recordId'
import { fendles, noteFilings } from '../core/schema/fendleTables'
import { notes } from '../core/schema/notes'
import { pairId } from '../core/schema/pairId'
import { paths } from '../core/wire/paths'
import { openContext, type ServerContext } from '../server/context'
import { openAccount } from '../server/people/accounts'
import { readSettings } from '../server/settings'
import { invite } from '../server/sharing/shareChanges'
import { accountRows } from '../server/storage/accountRows'
import { transaction } from '../server/storage/database'
import { openTestDevice } from '../server/testDevice'
import { startServerProcess } from '../server/trust/testServerProcess'
import { reportRatio } from './reportRatio'
import { requireOk } from './requireOk'
import { watchOthers } from './watchOthers'

const NOTES = 5000

const folder = await mkdtemp(join(tmpdir(), 'fendles-bench-'))
const context = openContext({ ...readSettings({}), dataFolder: folder })
const [owner, member, bystander] = [
  await openPerson(context, 'nora'),
  await openPerson(context, 'elias'),
  await openPerson(context, 'mia'),
]
const invitation = shareLargeFendle(context)
context.db.close()
// The server gets a process of its own, because the devices in this one would slow it down.
const server = await startServerProcess(folder)
const host = { folder, url: server.url }

const memberDevice = await openTestDevice(host, member, 'member')
memberDevice.connect()
await memberDevice.db.powersync.waitForFirstSync()
const longestWait = watchOthers({ url: server.url, headers: await bystander.getHeaders() })
const accepting = performance.now()
const accepted = await fetch(server.url + paths.sharing.acceptInvitation('fendle', invitation.id), {
  method: 'POST',
  headers: { ...(await member.getHeaders()), 'content-type': 'application/json' },
  body: JSON.stringify({ revision: invitation.revision }),
})
requireOk(accepted)
await allIn(memberDevice, 'shared_note_copies')
const sharedMs = performance.now() - accepting
const waitMs = await longestWait()

const ownerDevice = await openTestDevice(host, owner, 'owner')
const connecting = performance.now()
ownerDevice.connect()
await allIn(ownerDevice, 'items')
const ownMs = performance.now() - connecting

const what = `an accepted fendle of ${NOTES} notes, against its owner’s first download (goal: 2)`
reportRatio(what, [sharedMs, ownMs])
console.log(`the longest that another request took meanwhile: ${waitMs.toFixed(0)} ms (goal: 50)`)
for (const device of [memberDevice, ownerDevice]) await device.close()
await server.kill()
await rm(folder, { recursive: true })

async function openPerson(on: ServerContext, name: string) {
  const person = { email: `${name}@example.test`, name, passwordHash: null }
  const { userId, email } = openAccount(on, person)
  const signedIn = await on.sessions.token(on.sessions.start(userId))
  const headers = { authorization: `Bearer ${signedIn?.token}` }
  return { userId, email, getHeaders: async () => headers }
}

function shareLargeFendle({ db }: ServerContext) {
  const rows = accountRows(db, owner.userId)
  const now = isoNow()
  const times = { created_at: now, updated_at: now, client_updated_at: now }
  const fendleId = newId()
  const ids = Array.from({ length: NOTES }, () => newId())
  return transaction(db, () => {
    rows.insert(fendles, { id: fendleId, user_id: owner.userId, name: 'Trips', ...times })
    const content = 'A few words. '.repeat(30)
    const written = { user_id: owner.userId, source: 'text', content, ...times }
    rows.saveAll(
      notes,
      ids.map((id) => ({ id, ...written })),
    )
    rows.saveAll(
      noteFilings,
      ids.map((id) => ({
        id: pairId(id, fendleId),
        item_id: id,
        category_id: fendleId,
        created_at: now,
        updated_at: now,
      })),
    )
    const target = { kind: 'fendle', id: fendleId } as const
    const share = { db, account: owner.userId, target }
    // Cancel the server's background work on these new notes. Otherwise it would be measured too.
    db.exec(
      Sql`DELETE FROM related_changes; DELETE FROM note_term_changes; DELETE FROM note_word_changes`,
    )
    return invite(share, { email: member.email, role: 'editor' })
  })
}

async function allIn(device: typeof memberDevice, table: string): Promise<void> {
  const count = async () =>
    (await device.db.get<{ n: number }>(Sql`SELECT count(*) AS n FROM ${quoteIdent(table)}`))?.n ??
    0
  while ((await count()) < NOTES) {
    await new Promise<void>((resolve) => {
      const stop = device.db.onChange([table], () => {
        stop()
        resolve()
      })
      // Count again after a moment, because the last rows may have arrived before the listener was added.
      setTimeout(resolve, 100)
    })
  }
}

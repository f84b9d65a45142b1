import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { type RefileResult, refileRequestSchema } from '@fendles/core/wire/refile'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { fendlesOfNote } from '../operations/noteFilings'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { type AccountRows, accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { transaction } from '../storage/database'

/** Answers after this time at the latest, before the app's own timeout. */
const MAX_WAIT_MS = 20_000

/** Files notes that are on no fendle and returns where they went. */
export function refileRoute({ db, filing, wakeUps }: ServerContext) {
  return new Hono<SignedInEnv>().post('/', async (c) => {
    const account = c.get('userId')
    const body = await readBody(c, refileRequestSchema)
    if (!isAiAllowed(db, account)) return aiNotAllowed(c)
    const itemIds = [...new Set(body.itemIds)]
    const rows = accountRows(db, account)
    const unfiled = itemIds.filter((id) => isLive(rows, id) && !isFiled(rows, id))
    transaction(db, () => {
      const waiting = { classification_status: 'pending', updated_at: isoNow() }
      for (const id of unfiled) rows.update(notes, id, waiting)
    })
    filing.fileSoon(account)

    const isWaiting = (id: string) => rows.find(notes, id)?.classification_status === 'pending'
    const { signal } = c.req.raw
    const end = performance.now() + MAX_WAIT_MS
    while (unfiled.some(isWaiting) && performance.now() < end && !signal.aborted) {
      await wakeUps.wait(account, wakeUps.count(account), end - performance.now(), signal)
    }
    const results = itemIds.map((id) => resultOf(rows, id, unfiled.includes(id)))
    return c.json({ results })
  })
}

function resultOf(rows: AccountRows, itemId: NoteId, wasUnfiled: boolean): RefileResult {
  const fendleName = fendleNameOf(rows, itemId)
  if (!rows.find(notes, itemId)) {
    const reason = 'This note has not reached the server yet.'
    return { itemId, outcome: 'not_sent', fendleName: null, reason }
  }
  if (!isLive(rows, itemId)) {
    const reason = 'This note is no longer in your library.'
    return { itemId, outcome: 'not_found', fendleName: null, reason }
  }
  if (!isFiled(rows, itemId)) {
    return { itemId, outcome: 'not_filed', fendleName, reason: 'It could not be filed yet.' }
  }
  return { itemId, outcome: wasUnfiled ? 'filed' : 'already_filed', fendleName, reason: null }
}

function isLive(rows: AccountRows, noteId: NoteId): boolean {
  return rows.find(notes, noteId)?.deleted_at === null
}

/** Also true if the note is only on somebody else's fendle. */
function isFiled(rows: AccountRows, noteId: NoteId): boolean {
  return fendlesOfNote({ rows }, noteId).length > 0
}

function fendleNameOf(rows: AccountRows, noteId: NoteId): string | null {
  const ids = fendlesOfNote({ rows }, noteId)
  const [ownFendle] = rows.findAll(fendles, ids)
  const isFendleOfNote = Sql`"fendle_id" ${IS_ONE_OF_SQL}`
  const [sharedFendle] = rows.where(shared_fendle_copies, isFendleOfNote, JSON.stringify(ids))
  return ownFendle?.name ?? sharedFendle?.name ?? null
}

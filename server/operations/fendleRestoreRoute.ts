import { setImmediate } from 'node:timers/promises'
import { isoNow } from '@fendles/core/dates/rowTime'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import {
  RESTORE_CONFLICT_ERROR,
  type RestoreFendleBody,
  restoreFendleRequestSchema,
} from '@fendles/core/wire/restoreFendle'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import { refuseUntold } from '../sharing/refuseUntold'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { fendlesOfNote, fileNote, raiseMembershipRevision, takeNoteOff } from './noteFilings'
import type { ChangeContext } from './outcome'
import { comingBack, restoreFendle } from './restoreFendle'

/** How long others wait at most while the notes of a large fendle go back. */
const SLICE_MS = 30

/** Puts a deleted fendle back with what its device says that it held. */
export function fendleRestoreRoute({ db, wakeUps }: ServerContext) {
  return new Hono<SignedInEnv>().post(paths.fendle.restore(':id'), async (c) => {
    const { told, ...body } = await readBody(c, restoreFendleRequestSchema, BODY_LIMITS.rows)
    const account = c.get('userId')
    const now = isoNow()
    const rows = accountRows(db, account)
    const context = { rows, now, madeAt: now }
    const sentId = idFrom<FendleId>(c.req.param('id') ?? '')
    await refuseUntold(c, rows, { told, change: () => comingBack(rows, sentId, body) })
    const restored = transaction(db, () => restoreFendle(context, sentId, body))
    if (!restored.ok) {
      const { conflict: code } = restored
      return c.json({ error: RESTORE_CONFLICT_ERROR, code }, code === 'fendle-gone' ? 404 : 409)
    }
    const filling = fill(context, restored.fendleId, body)
    for (let isFull = false; !isFull; await setImmediate()) {
      const end = performance.now() + SLICE_MS
      transaction(db, () => {
        while (!isFull && performance.now() < end) isFull = filling.next().done === true
      })
    }
    wakeUps.wake(account)
    return c.json({})
  })
}

/** Puts the notes and things back on the fendle, one with each step. */
function* fill(context: ChangeContext, fendleId: FendleId, body: RestoreFendleBody) {
  const { rows, now } = context
  // However often a note is named, its whole row goes to the devices once.
  const filedBy = new Map(body.memberships.map(({ itemId, assignedBy }) => [itemId, assignedBy]))
  const inboxes = new Map(body.inboxRemovals.map(({ itemId, inboxId }) => [itemId, inboxId]))
  for (const noteId of new Set([...filedBy.keys(), ...inboxes.keys()])) {
    const by = filedBy.get(noteId)
    // Also a note that was deleted meanwhile: it has its fendle when it comes back.
    const isFiled = by !== undefined && rows.find(notes, noteId) !== undefined
    if (isFiled) fileNote(context, { noteId, fendleId, by })
    const inboxId = inboxes.get(noteId)
    const isInInbox = inboxId !== undefined && fendlesOfNote(context, noteId).includes(inboxId)
    if (isInInbox) takeNoteOff(context, noteId, inboxId)
    if (isFiled || isInInbox) raiseMembershipRevision(context, noteId)
    yield
  }
  for (const thingId of new Set(body.entityFiles.map(({ entityId }) => entityId))) {
    const thing = rows.find(things, thingId)
    // One that was deleted meanwhile brings its filings back by the time of its deletion.
    const back = { deleted_at: thing?.deleted_at, updated_at: now }
    const ofThing = Sql`"entity_id" = ? AND "category_id" = ?`
    if (thing) rows.updateWhere(thingFilings, back, ofThing, thingId, fendleId)
    yield
  }
}

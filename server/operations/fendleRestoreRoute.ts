import { isoNow } from '@fendles/core/dates/rowTime'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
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
import { nextTurn } from '../jobs/nextTurn'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import { expectInView, forgetMoves } from '../sharing/inView'
import { refuseIfOthersWouldSee } from '../sharing/refuseIfOthersWouldSee'
import { hasLostPeople } from '../sharing/seenByOthers'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { settleInbox } from './fendleDeletion'
import { liveFendle } from './fendleTwins'
import { fileNote, raiseMembershipRevision } from './noteFilings'
import type { ChangeContext } from './outcome'
import {
  changesOfRestore,
  peopleWhoSawFendle,
  restoreFendle,
  withUnknownContents,
} from './restoreFendle'
import type { Thing } from './thingOf'

/** The maximum time that other requests wait while the notes of a large fendle are restored. */
const SLICE_MS = 30

/** Restores a deleted fendle with its notes and things. */
export function fendleRestoreRoute({ db, wakeUps }: ServerContext) {
  return new Hono<SignedInEnv>().post(paths.fendle.restore(':id'), async (c) => {
    const { told: sentTold, ...sent } = await readBody(
      c,
      restoreFendleRequestSchema,
      BODY_LIMITS.rows,
    )
    const account = c.get('userId')
    const now = isoNow()
    const rows = accountRows(db, account)
    const context = { rows, now, madeAt: now }
    const sentId = idFrom<FendleId>(c.req.param('id') ?? '')
    const body = withUnknownContents(rows, sentId, sent)
    // The people who, as far as the person knows, will see the fendle again.
    const told = sentTold ?? peopleWhoSawFendle(rows, sentId)
    const change = () => changesOfRestore(rows, sentId, body)
    await refuseIfOthersWouldSee(c, rows, { told, change })
    const restored = transaction(db, () => {
      const result = restoreFendle(context, sentId, body)
      expectInView(context, { told })
      return result
    })
    if (!restored.ok) {
      const { conflict: code } = restored
      return c.json({ error: RESTORE_CONFLICT_ERROR, code }, code === 'fendle-gone' ? 404 : 409)
    }
    const filling = fill(context, restored.fendleId, body)
    for (let isDone = false; !isDone; await nextTurn()) {
      const end = performance.now() + SLICE_MS
      transaction(db, () => {
        // Stop if the fendle is deleted again in the meantime. Filing the remaining notes on it
        // would take them out of the Inbox.
        isDone = !liveFendle(rows, restored.fendleId)
        while (!isDone && performance.now() < end) isDone = filling.next().done === true
        // People who join while the notes return have accepted an invitation to this fendle, so they may see the notes.
        forgetMoves(db)
      })
    }
    wakeUps.wake(account)
    return c.json({ isUnshared: hasLostPeople(db, restored.fendleId) })
  })
}

function* fill(context: ChangeContext, fendleId: FendleId, body: RestoreFendleBody) {
  const { rows, now } = context
  // Removes duplicates, so that the row of each note is only sent to the devices once.
  const filedBy = new Map(body.memberships.map(({ itemId, assignedBy }) => [itemId, assignedBy]))
  for (const [noteId, by] of filedBy) {
    // Includes notes that were deleted in the meantime, so that they have their fendle if they are restored.
    if (rows.find(notes, noteId)) {
      // Keeps `created_at`, so that the home screen doesn't show the note as newly filed.
      const filing = { deleted_at: null, assigned_by: by, updated_at: now }
      const isUpdated = rows.update(noteFilings, pairId(noteId, fendleId), filing)
      if (!isUpdated) fileNote(context, { noteId, fendleId, by })
      settleInbox(context, noteId, { fallsBackToInbox: false })
      raiseMembershipRevision(context, noteId)
    }
    yield
  }
  for (const thingId of new Set(body.entityFiles.map(({ entityId }) => entityId))) {
    const thing = rows.find(things, thingId)
    // If the thing was deleted in the meantime, its filings get the same deletion time, so that they are restored with
    // it.
    const filing = { deleted_at: thing?.deleted_at, updated_at: now }
    const ofThing = Sql`"entity_id" = ? AND "category_id" = ?`
    const canReturn = thing && !(thing.kind === 'event' && isElsewhere(rows, thing, fendleId))
    if (canReturn) rows.updateWhere(thingFilings, filing, ofThing, thingId, fendleId)
    yield
  }
}

/** Events can only be on one fendle. */
function isElsewhere(rows: AccountRows, { id, deleted_at }: Thing, fendleId: FendleId): boolean {
  const others = Sql`"entity_id" = ? AND "category_id" <> ? AND "deleted_at" IS ?`
  return rows.idsWhere(thingFilings, others, id, fendleId, deleted_at).length > 0
}

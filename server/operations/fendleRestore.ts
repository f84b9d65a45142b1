import { isoNow } from '@fendles/core/dates/rowTime'
import { putBackConflict } from '@fendles/core/fendles/fendlePutBack'
import { nameBeforeMove } from '@fendles/core/fendles/nameAfterMove'
import { fendles, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { things } from '@fendles/core/schema/things'
import { paths } from '@fendles/core/wire/paths'
import {
  RESTORE_CONFLICT_ERROR,
  type RestoreFendleBody,
  type RestoreFendleConflictCode,
  restoreFendleBodySchema,
} from '@fendles/core/wire/restoreFendle'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { type Fendle, keptFendleId } from './fendleTwins'
import { fendlesOfNote, fileNote, raiseMembershipRevision, takeNoteOff } from './noteFilings'

/** Puts a deleted fendle back with what its device says that it held. */
export function fendleRestoreRoute({ db, wakeUps }: ServerContext) {
  return new Hono<SignedInEnv>().post(paths.fendle.restore(':id'), async (c) => {
    const body = await readBody(c, restoreFendleBodySchema)
    const account = c.get('userId')
    const rows = accountRows(db, account)
    const code = transaction(db, () => restoreFendle(rows, c.req.param('id') ?? '', body))
    if (code) {
      return c.json({ error: RESTORE_CONFLICT_ERROR, code }, code === 'fendle-gone' ? 404 : 409)
    }
    wakeUps.wake(account)
    return c.json({})
  })
}

/** Gives what stands in the way, and then nothing has changed. */
function restoreFendle(
  rows: AccountRows,
  sentId: string,
  body: RestoreFendleBody,
): RestoreFendleConflictCode | null {
  const now = isoNow()
  const context = { rows, now, madeAt: now }
  const fendle = rows.find(fendles, keptFendleId(rows, sentId))
  const children = body.childIds
    .map((id) => rows.find(fendles, keptFendleId(rows, id)))
    .filter((child) => child !== undefined)
  const conflict = conflictOf(rows, fendle, children)
  if (conflict || !fendle) return conflict

  const changed = { client_updated_at: now, updated_at: now }
  rows.update(fendles, fendle.id, { deleted_at: null, ...changed })
  for (const child of children) {
    const was = body.childNames[child.id] ?? child.name
    const name = nameBeforeMove({ name: child.name, was, from: fendle.name })
    rows.update(fendles, child.id, { parent_id: fendle.id, name, ...changed })
  }
  for (const { itemId: noteId, assignedBy: by } of body.memberships) {
    if (!isLive(rows.find(notes, noteId))) continue
    fileNote(context, { noteId, fendleId: fendle.id, by })
    raiseMembershipRevision(context, noteId)
  }
  for (const { itemId, inboxId } of body.inboxRemovals) {
    if (!fendlesOfNote(context, itemId).includes(inboxId)) continue
    takeNoteOff(context, itemId, inboxId)
    raiseMembershipRevision(context, itemId)
  }
  for (const { entityId } of body.entityFiles) {
    if (!isLive(rows.find(things, entityId))) continue
    const ofThing = '"entity_id" = ? AND "category_id" = ?'
    const back = { deleted_at: null, updated_at: now }
    rows.updateWhere(thingFilings, back, ofThing, entityId, fendle.id)
  }
  return null
}

function conflictOf(rows: AccountRows, fendle: Fendle | undefined, children: Fendle[]) {
  const parentId = fendle?.parent_id ?? null
  const parent = parentId === null ? undefined : rows.find(fendles, parentId)
  const besides = rows.where(fendles, '"parent_id" IS ? AND "deleted_at" IS NULL', parentId)
  return putBackConflict({
    fendle: fendle ? stored(fendle) : null,
    parent: parent ? stored(parent) : null,
    children: children.map(stored),
    siblings: besides.map(stored),
  })
}

function stored({ id, parent_id, name, deleted_at }: Fendle) {
  return { id, parentId: parent_id, name, deletedAt: deleted_at }
}

function isLive(row: { deleted_at: string | null } | undefined): boolean {
  return row?.deleted_at === null
}

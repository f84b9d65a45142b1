import { fendleRestoreConflict } from '@fendles/core/fendles/fendleRestoreConflict'
import { nameBeforeMove } from '@fendles/core/fendles/nameAfterMove'
import { type AccountId, type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryChange } from '@fendles/core/sharing/accessChange'
import type { RestoreFendleBody, RestoreFendleConflictCode } from '@fendles/core/wire/restoreFendle'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { prepared } from '../storage/prepared'
import { assignedBy, inboxIdOf } from './fendleDeletion'
import { levelsWith } from './fendleLevels'
import { type Fendle, resolveTwinId } from './fendleTwins'
import { fendlesOfNote } from './noteFilings'
import type { ChangeContext } from './outcome'

type Restored =
  { ok: true; fendleId: FendleId } | { ok: false; conflict: RestoreFendleConflictCode }

export function restoreFendle(
  context: ChangeContext,
  sentId: FendleId,
  body: RestoreFendleBody,
): Restored {
  const { rows, now } = context
  const fendle = rows.find(fendles, resolveTwinId(rows, sentId))
  const children = childrenOf(rows, body)
  const conflict = conflictOf(rows, fendle, children)
  if (conflict || !fendle) return { ok: false, conflict: conflict ?? 'fendle-gone' }

  const changed = { client_updated_at: now, updated_at: now }
  rows.update(fendles, fendle.id, { deleted_at: null, ...changed })
  for (const child of children) {
    // The deletion may have renamed the child, because a fendle with the same name was next to the deleted one.
    const was = body.childNames[child.id] ?? child.name
    const name = nameBeforeMove({ name: child.name, was, from: fendle.name })
    rows.update(fendles, child.id, { parent_id: fendle.id, name, ...changed })
  }
  return { ok: true, fendleId: fendle.id }
}

function childrenOf(rows: AccountRows, { childIds }: RestoreFendleBody): Fendle[] {
  return [...new Set(childIds)]
    .map((id) => rows.find(fendles, resolveTwinId(rows, id)))
    .filter((child) => child !== undefined)
}

const TAKEN_OFF_SQL = Sql`"category_id" = ? AND "deleted_at" = ?`
/** Leaves out notes that somebody has put on another fendle since. */
const NOT_MOVED_SQL = Sql`NOT EXISTS (SELECT 1 FROM item_categories AS other
  WHERE other.account = item_categories.account AND other.item_id = item_categories.item_id
    AND other.deleted_at IS NULL AND other.created_at > item_categories.deleted_at
    AND other.category_id IS NOT ?)`

/**
 * Adds the notes and things that the deletion took off the fendle without the device knowing about them, because they
 * hadn't been downloaded yet, or because another device had just put them there.
 */
export function withUnknownContents(
  rows: AccountRows,
  sentId: FendleId,
  body: RestoreFendleBody,
): RestoreFendleBody {
  const { id, deleted_at } = rows.find(fendles, resolveTwinId(rows, sentId)) ?? {}
  if (!id || !deleted_at) return body
  const ofNotes = Sql`${TAKEN_OFF_SQL} AND ${NOT_MOVED_SQL}`
  const noteIds = new Set(body.memberships.map(({ itemId }) => itemId))
  const thingIds = new Set(body.entityFiles.map(({ entityId }) => entityId))
  const memberships = rows
    .where(noteFilings, ofNotes, id, deleted_at, inboxIdOf(rows))
    .filter(({ item_id }) => !noteIds.has(item_id))
    .map((filing) => ({ itemId: filing.item_id, assignedBy: assignedBy(filing.assigned_by) }))
  const entityFiles = rows
    .where(thingFilings, TAKEN_OFF_SQL, id, deleted_at)
    .filter(({ entity_id }) => !thingIds.has(entity_id))
    .map((filing) => ({ entityId: filing.entity_id, assignedBy: assignedBy(filing.assigned_by) }))
  return {
    ...body,
    memberships: [...body.memberships, ...memberships],
    entityFiles: [...body.entityFiles, ...entityFiles],
  }
}

/**
 * Returns where the fendle and its content are now, and where they would be after restoring it. Returns nothing if it can't
 * be restored, so that people aren't asked to confirm something that is then refused.
 */
export function changesOfRestore(
  rows: AccountRows,
  sentId: FendleId,
  body: RestoreFendleBody,
): LibraryChange {
  const fendle = rows.find(fendles, resolveTwinId(rows, sentId))
  const children = childrenOf(rows, body)
  if (!fendle || conflictOf(rows, fendle, children)) return {}
  const noteIds = body.memberships.map(({ itemId }) => itemId)
  return {
    notes: rows
      .idsWhere(notes, Sql`"id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL`, JSON.stringify(noteIds))
      .map((noteId) => {
        const before = fendlesOfNote({ rows }, noteId)
        return { noteId, before, after: [...before, fendle.id] }
      }),
    fendles: [
      { fendleId: fendle.id, before: null, after: { parentId: fendle.parent_id } },
      ...children.map(({ id, parent_id: parentId }) => {
        return { fendleId: id, before: { parentId }, after: { parentId: fendle.id } }
      }),
    ],
  }
}

const PEOPLE_WHO_SAW_SQL = Sql`WITH RECURSIVE above (id, parent) AS (
    SELECT id, parent_id FROM categories WHERE account = ?1 AND id = ?2
    UNION SELECT c.id, c.parent_id FROM above CROSS JOIN categories c
      ON c.account = ?1 AND c.id = above.parent)
  SELECT DISTINCT member FROM shares
  WHERE account = ?1 AND kind = 'fendle' AND member IS NOT NULL AND target IN (SELECT id FROM above)
    AND (state = 'active' AND revision <= ?3 OR ending = 'deleted')`

/** People who could see the fendle until it was deleted. Excludes anybody whose access was added or changed since. */
export function peopleWhoSawFendle(rows: AccountRows, sentId: FendleId): AccountId[] {
  const fendle = rows.find(fendles, resolveTwinId(rows, sentId))
  if (!fendle) return []
  // A share's revision is the time of its last change.
  const deletedAt = Date.parse(fendle.updated_at)
  const people = prepared(rows.db, PEOPLE_WHO_SAW_SQL).all(rows.account, fendle.id, deletedAt)
  return people.map(({ member }) => idFrom<AccountId>(String(member)))
}

function conflictOf(rows: AccountRows, fendle: Fendle | undefined, children: Fendle[]) {
  const parentId = fendle?.parent_id ?? null
  const parent = parentId === null ? undefined : rows.find(fendles, parentId)
  const childIds = children.map(({ id }) => id)
  const siblings = rows.where(fendles, Sql`"parent_id" IS ? AND "deleted_at" IS NULL`, parentId)
  return fendleRestoreConflict({
    fendle: fendle ? stored(fendle) : null,
    parent: parent ? stored(parent) : null,
    children: children.map(stored),
    siblings: siblings.map(stored),
    levels: 1 + levelsWith(rows, parentId, childIds),
  })
}

function stored({ id, parent_id, name, deleted_at }: Fendle) {
  return { id, parentId: parent_id, name, deletedAt: deleted_at }
}

import { planFendleDelete } from '@fendles/core/fendles/fendleDelete'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { groupBy } from '@fendles/core/values/groupBy'
import { NOT_VALID_CODE } from '@fendles/core/wire/refusals'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Fendle } from './fendleTwins'
import { liveFendlesIn } from './liveFendles'
import {
  fendlesOfNote,
  fileNote,
  fileNotes,
  raiseMembershipRevisions,
  removeNoteFromFendle,
  removeNotesFromFendle,
} from './noteFilings'
import { type ChangeContext, Refusal } from './outcome'

const LOST_WITH_FENDLE_SQL = Sql`"category_id" = ? AND "deleted_at" = ? AND NOT EXISTS (
  SELECT 1 FROM "item_categories" AS other WHERE other."account" = "item_categories"."account"
    AND other."item_id" = "item_categories"."item_id" AND other."deleted_at" IS NULL)`

/** `deleteFendle` moves at most this many notes per call, because it blocks other requests. */
export const MAX_NOTES_AT_ONCE = 1000

/**
 * The fendles inside the deleted one move to its parent. Notes that are on no other fendle move to the Inbox. Returns
 * false if only some of the notes were moved and the fendle still exists.
 */
export function deleteFendle(context: ChangeContext, fendle: Fendle): boolean {
  const { rows, now, madeAt } = context
  const onFendle = Sql`"category_id" = ? AND "deleted_at" IS NULL`
  const some = { order: Sql`"id"`, limit: MAX_NOTES_AT_ONCE }
  const filings = rows.first(noteFilings, some, onFendle, fendle.id)
  const noteIds = filings.map(({ item_id }) => item_id)
  const allFilings = rows.where(
    noteFilings,
    Sql`"item_id" ${IS_ONE_OF_SQL}`,
    JSON.stringify(noteIds),
  )
  const filingsOf = groupBy(allFilings, ({ item_id }) => item_id)
  const inboxId = inboxIdOf(rows)
  const result = planFendleDelete({
    fendle: { id: fendle.id, parentId: fendle.parent_id, name: fendle.name },
    children: liveFendlesIn(rows, fendle.id),
    siblings: liveFendlesIn(rows, fendle.parent_id),
    notes: filings.map(({ item_id, assigned_by }) => ({
      noteId: item_id,
      assignedBy: assignedBy(assigned_by),
      links: (filingsOf.get(item_id) ?? []).map(({ category_id, deleted_at }) => ({
        fendleId: category_id,
        deletedAt: deleted_at,
      })),
    })),
    things: rows.where(thingFilings, onFendle, fendle.id).map((filing) => ({
      thingId: filing.entity_id,
      assignedBy: assignedBy(filing.assigned_by),
    })),
    inboxId,
  })
  if (!result.ok) throw new Refusal(NOT_VALID_CODE, result.problem)

  const { plan } = result
  const toInbox = (ids: NoteId[]) =>
    inboxId && fileNotes(context, ids, { fendleId: inboxId, by: 'user' })
  toInbox(plan.movedToInboxNoteIds)
  removeNotesFromFendle(
    context,
    noteIds.map((note) => ({ note, fendle: fendle.id })),
  )
  raiseMembershipRevisions(context, noteIds)
  if (noteIds.length === MAX_NOTES_AT_ONCE) return false

  const changed = { client_updated_at: madeAt, updated_at: now }
  for (const id of plan.reparentedChildIds) {
    rows.update(fendles, id, { parent_id: plan.reparentedTo, ...changed })
  }
  for (const { id, name } of plan.renamedChildren) rows.update(fendles, id, { name })
  // These notes were still on other fendles when the device took them off this one. They have left those fendles since,
  // so they move to the Inbox.
  const lost = rows.where(noteFilings, LOST_WITH_FENDLE_SQL, fendle.id, madeAt)
  toInbox(lost.map(({ item_id }) => item_id))
  rows.updateWhere(thingFilings, { deleted_at: madeAt, updated_at: now }, onFendle, fendle.id)
  rows.update(fendles, fendle.id, { deleted_at: madeAt, ...changed })
  return true
}

/** Takes a note out of the Inbox if it is also on another fendle. */
export function settleInbox(
  context: ChangeContext,
  noteId: NoteId,
  {
    fallsBackToInbox,
  }: {
    /** Puts the note into the Inbox if it is on no fendle. False if the person took it off all fendles on purpose. */
    fallsBackToInbox: boolean
  },
): void {
  const inboxId = inboxIdOf(context.rows)
  if (!inboxId) return
  const on = fendlesOfNote(context, noteId)
  if (on.length === 0 && fallsBackToInbox)
    fileNote(context, { noteId, fendleId: inboxId, by: 'user' })
  if (on.length > 1 && on.includes(inboxId)) removeNoteFromFendle(context, noteId, inboxId)
}

export function inboxIdOf(rows: AccountRows): FendleId | null {
  // The pattern narrows the search, because there may be thousands of fendles at the top level.
  const isLikely = Sql`"parent_id" IS NULL AND "deleted_at" IS NULL AND "name" LIKE '%inbox%'`
  const inboxes = rows
    .where(fendles, isLikely)
    .filter(({ name }) => isInboxFendle({ parentId: null, name }))
    .sort((a, b) => compareTexts(a.created_at, b.created_at) || compareTexts(a.id, b.id))
  return inboxes[0]?.id ?? null
}

export function assignedBy(stored: string | null): 'user' | 'llm' {
  return stored === 'llm' ? 'llm' : 'user'
}

import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { liveFendle } from '../../operations/fendleTwins'
import { ownSharedFendles } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { fendlesWanted, type MovingAct, wantedBy } from './fendlesWanted'
import { filingsOf } from './filings'
import { hindranceOf } from './hindrance'
import {
  noteIdsOf,
  type ProposedAct,
  readAct,
  readSeen,
  type Seen,
  type StoredAct,
} from './proposedAct'
import { isMuchInInbox } from './rebuildProposal'
import { liveThing, thingHindrance } from './thingChanges'

/**
 * Tells which proposals would still do something, for one act of a change set after the other. People
 * go on while they wait: what they have done themselves, or otherwise, is nothing to decide about.
 * One note is looked at with each step, so that others get their turn in between.
 */
export function createTruth(rows: AccountRows, source: string) {
  // A new shape leaves alone what others see, with all in it.
  const staying = source === 'rebuild' ? ownSharedFendles(rows) : new Set<FendleId>()
  /** The fendles that earlier acts of the set make. */
  const planned = new Set<FendleId>()
  let movesNotes = false

  const isThere = (id: FendleId) => planned.has(id) || liveFendle(rows, id) !== null
  // Without the note itself, which may hold a whole book.
  const isNoteThere = (id: NoteId, condition = Sql`TRUE`) =>
    rows.idsWhere(notes, Sql`"id" = ? AND "deleted_at" IS NULL AND ${condition}`, id).length > 0

  function isMoveLeft(act: MovingAct, noteId: NoteId, seen: Seen): boolean {
    const current = filingsOf(rows, { kind: 'note', id: noteId })
    const situation = { current, isThere, seen: seen.notes?.[noteId] }
    const to = fendlesWanted(rows, wantedBy(rows, act), situation)
    if (!Array.isArray(to) || !isNoteThere(noteId)) return false
    return ![...current.map(([id]) => id), ...to].some((id) => staying.has(id))
  }

  function* isTrue(stored: StoredAct): Generator<undefined, boolean> {
    const act = readAct(stored)
    const seen = readSeen(stored)
    switch (act.opType) {
      case 'create_category':
        return plan(act.payload) && !liveFendle(rows, act.payload.fendleKey)
      case 'file_cluster':
        if ('existingCategoryId' in act.payload) return yield* hasMoveLeft(act, seen)
        if (!plan(act.payload)) return false
        if (yield* hasMoveLeft(act, seen)) return true
        planned.delete(act.payload.fendleKey)
        return false
      case 'move_item':
      case 'set_item_categories':
      case 'unfile_items':
        return yield* hasMoveLeft(act, seen)
      case 'delete_category': {
        if (staying.has(act.payload.categoryId)) return false
        const hindrance = hindranceOf(rows, act, seen)
        // The set may take away what is still on it.
        return hindrance === null || (hindrance === 'fendleUsed' && movesNotes)
      }
      case 'write_category_description':
      case 'reparent_category':
      case 'merge_categories':
        return hindranceOf(rows, act, seen) === null
      case 'create_item':
        return !rows.find(notes, act.payload.itemId) && act.payload.categoryIds.every(isThere)
      case 'archive_item':
        return isNoteThere(act.payload.itemId, Sql`"status" <> 'archived'`)
      case 'set_task_day': {
        const { entityId, itemId, day, time, timeZone } = act.payload
        if (itemId) return isNoteThere(itemId) && !rows.find(things, entityId)
        const task = liveThing(rows, entityId)
        const fields = { due_on: day, due_time: time, due_zone: timeZone }
        return !!task && thingHindrance(task, { seen: seen.things?.[entityId], fields }) === null
      }
      case 'set_entity_state': {
        const { entityId, state } = act.payload
        const thing = liveThing(rows, entityId)
        const wanted = { seen: seen.things?.[entityId], fields: { state } }
        return !!thing && thingHindrance(thing, wanted) === null
      }
      case 'rebuild_library':
        return yield* isMuchInInbox(rows)
    }
  }

  function plan({ fendleKey, parentId, parentFendleKey }: NewFendle): boolean {
    const placeId = parentFendleKey ?? parentId ?? null
    if (placeId !== null && (!isThere(placeId) || staying.has(placeId))) return false
    planned.add(fendleKey)
    return true
  }

  function* hasMoveLeft(act: MovingAct, seen: Seen): Generator<undefined, boolean> {
    for (const id of noteIdsOf(act)) {
      if (isMoveLeft(act, id, seen)) {
        movesNotes = true
        return true
      }
      yield
    }
    return false
  }

  return {
    isTrue,
    /** An act without the notes that were moved since. Null where nothing is left of it. */
    *leftOf(stored: StoredAct): Generator<undefined, ProposedAct | null> {
      if (!(yield* isTrue(stored))) return null
      const act = readAct(stored)
      const because = stored.because ? JSON.parse(stored.because) : undefined
      if (act.opType !== 'file_cluster' && act.opType !== 'unfile_items') return { ...act, because }
      const seen = readSeen(stored)
      const itemIds: NoteId[] = []
      for (const id of act.payload.itemIds) {
        if (isMoveLeft(act, id, seen)) itemIds.push(id)
        yield
      }
      return { ...act, payload: { ...act.payload, itemIds }, because } as ProposedAct
    },
  }
}

type NewFendle = Extract<ProposedAct, { opType: 'create_category' }>['payload']

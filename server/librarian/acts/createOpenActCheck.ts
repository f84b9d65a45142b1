import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { liveFendle } from '../../operations/fendleTwins'
import { ownSharedFendles } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { filingsOf } from './filings'
import { findTargetFendles, type MovingAct, targetsOfAct } from './findTargetFendles'
import { obstacleTo } from './obstacleTo'
import {
  type NewFendle,
  noteIdsOf,
  type ProposedAct,
  readAct,
  readSeen,
  type Seen,
  type StoredAct,
} from './proposedAct'
import { isInboxTooFull } from './rebuildProposal'
import { liveThing, obstacleToThing } from './thingActs'

const IS_SHOWN_SQL = Sql`"status" <> 'archived'`

/**
 * Checks which acts of a change set would still change something. The person may have made some of the changes
 * themselves in the meantime. Acts must be checked in order, because later ones can depend on earlier ones. The
 * generators pause after each note, so that other work can run in between.
 */
export function createOpenActCheck(rows: AccountRows, source: string) {
  // Rebuilding a library doesn't change shared fendles or anything in them.
  const protectedIds = source === 'rebuild' ? ownSharedFendles(rows) : new Set<FendleId>()
  /** Fendles that earlier acts of the change set create. */
  const planned = new Set<FendleId>()
  let movesNotes = false

  const isThere = (id: FendleId) => planned.has(id) || liveFendle(rows, id) !== null
  // Reads only the id, because a note can contain a whole book.
  const isNoteThere = (id: NoteId, condition = Sql`TRUE`) =>
    rows.idsWhere(notes, Sql`"id" = ? AND "deleted_at" IS NULL AND ${condition}`, id).length > 0

  function wouldMove(act: MovingAct, noteId: NoteId, seen: Seen): boolean {
    const current = filingsOf(rows, { kind: 'note', id: noteId })
    const situation = { current, isThere, whenProposed: seen.notes?.[noteId] }
    const to = findTargetFendles(rows, targetsOfAct(rows, act), situation)
    if (!Array.isArray(to) || !isNoteThere(noteId)) return false
    return ![...current.map(([id]) => id), ...to].some((id) => protectedIds.has(id))
  }

  function* isStillOpen(stored: StoredAct): Generator<undefined, boolean> {
    const act = readAct(stored)
    const seen = readSeen(stored)
    switch (act.opType) {
      case 'create_category':
        return addPlanned(act.payload) && !liveFendle(rows, act.payload.fendleKey)
      case 'file_cluster':
        if ('existingCategoryId' in act.payload) return yield* wouldMoveAny(act, seen)
        if (!addPlanned(act.payload)) return false
        if (yield* wouldMoveAny(act, seen)) return true
        planned.delete(act.payload.fendleKey)
        return false
      case 'move_item':
        // If the person has archived the note since, they no longer care where it is.
        if (source === 'librarian' && !isNoteThere(act.payload.itemId, IS_SHOWN_SQL)) return false
        return yield* wouldMoveAny(act, seen)
      case 'set_item_categories':
      case 'unfile_items':
        return yield* wouldMoveAny(act, seen)
      case 'delete_category': {
        if (protectedIds.has(act.payload.categoryId)) return false
        const obstacle = obstacleTo(rows, act, seen)
        // Earlier acts of the change set may move the remaining notes away.
        return obstacle === null || (obstacle === 'fendleUsed' && movesNotes)
      }
      case 'write_category_description':
      case 'reparent_category':
      case 'merge_categories':
        return obstacleTo(rows, act, seen) === null
      case 'create_item':
        return !rows.find(notes, act.payload.itemId) && act.payload.categoryIds.every(isThere)
      case 'archive_item':
        return isNoteThere(act.payload.itemId, IS_SHOWN_SQL)
      case 'set_task_day': {
        const { entityId, itemId, day, time, timeZone } = act.payload
        if (itemId) return isNoteThere(itemId) && !rows.find(things, entityId)
        const task = liveThing(rows, entityId)
        const fields = { due_on: day, due_time: time, due_zone: timeZone }
        return !!task && obstacleToThing(task, { seen: seen.things?.[entityId], fields }) === null
      }
      case 'set_entity_state': {
        const { entityId, state } = act.payload
        const thing = liveThing(rows, entityId)
        const wanted = { seen: seen.things?.[entityId], fields: { state } }
        return !!thing && obstacleToThing(thing, wanted) === null
      }
      case 'rebuild_library':
        return yield* isInboxTooFull(rows)
    }
  }

  function addPlanned({ fendleKey, parentId, parentFendleKey }: NewFendle): boolean {
    const outerId = parentFendleKey ?? parentId ?? null
    if (outerId !== null && (!isThere(outerId) || protectedIds.has(outerId))) return false
    planned.add(fendleKey)
    return true
  }

  function* wouldMoveAny(act: MovingAct, seen: Seen): Generator<undefined, boolean> {
    for (const id of noteIdsOf(act)) {
      if (wouldMove(act, id, seen)) {
        movesNotes = true
        return true
      }
      yield
    }
    return false
  }

  return {
    isStillOpen,
    /** Returns the act without the notes that it would no longer move. Null if nothing is left to do. */
    *remainderOf(stored: StoredAct): Generator<undefined, ProposedAct | null> {
      if (!(yield* isStillOpen(stored))) return null
      const act = readAct(stored)
      const because = stored.because ? JSON.parse(stored.because) : undefined
      if (act.opType !== 'file_cluster' && act.opType !== 'unfile_items') return { ...act, because }
      const seen = readSeen(stored)
      const itemIds: NoteId[] = []
      for (const id of act.payload.itemIds) {
        if (wouldMove(act, id, seen)) itemIds.push(id)
        yield
      }
      return { ...act, payload: { ...act.payload, itemIds }, because } as ProposedAct
    },
  }
}

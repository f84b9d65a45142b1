import { isoNow } from '@fendles/core/dates/rowTime'
import { RESTORE_CONFLICT_WORDING } from '@fendles/core/fendles/fendleRestoreConflict'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { NO_CONTENTS } from '@fendles/core/wire/restoreFendle'
import { deleteFendle } from '../../operations/fendleDeletion'
import { changeFendle } from '../../operations/fendleOperations'
import { type Fendle, liveFendle } from '../../operations/fendleTwins'
import { type ChangeContext, Refusal } from '../../operations/outcome'
import { restoreFendle } from '../../operations/restoreFendle'
import { forgetMoves } from '../../sharing/inView'
import { hasNotesOfOthers } from '../../sharing/seenByOthers'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_changes } from '../../storage/serverTables'
import {
  type Filed,
  type Filings,
  filingsOf,
  isOwnedByOthers,
  restoreFilings,
  setFilings,
} from './filings'
import { revertNote } from './noteActs'
import { type ActContext, recordActChange, type StoredChange } from './recordActChange'
import type { StayReason } from './stayWording'
import { revertThing } from './thingActs'

/** The fields of a fendle that an act can change. */
export type FendleFields = { name: string; parentId: FendleId | null; description: string | null }

export function changeFilings(context: ActContext, filed: Filed, wanted: Filings): void {
  const { rows, now } = context
  const before = filingsOf(rows, filed)
  setFilings(context, filed, wanted)
  const isGuess = filed.kind === 'note' && rows.find(notes, filed.id)?.classification_is_guess === 1
  if (isGuess) rows.update(notes, filed.id, { classification_is_guess: false, updated_at: now })
  const after = filingsOf(rows, filed)
  recordActChange(context, {
    kind: filed.kind,
    subject: filed.id,
    before: { filings: before, isGuess },
    after,
  })
}

export function changeFields(
  context: ActContext,
  fendle: Fendle,
  fields: Partial<FendleFields>,
): void {
  changeFendle(context, fendle, fields)
  const names = Object.keys(fields)
  const changed = context.rows.find(fendles, fendle.id) ?? fendle
  const [before, after] = [pickFields(fendle, names), pickFields(changed, names)]
  recordActChange(context, { kind: 'fendle', subject: fendle.id, before, after })
}

export function recordNewFendle(context: ActContext, fendle: Fendle): void {
  recordActChange(context, {
    kind: 'made',
    subject: fendle.id,
    before: null,
    after: fieldsOf(fendle),
  })
}

/** The fendle must be empty. */
export function removeFendle(context: ActContext, fendle: Fendle): void {
  // Slightly later than the time at which this act took the notes off the fendle. With the same
  // time, `deleteFendle` could move them to the Inbox.
  const madeAt = isoNow(new Date(Date.parse(context.madeAt) + 1))
  deleteFendle({ ...context, madeAt }, fendle)
  recordActChange(context, { kind: 'deleted', subject: fendle.id, before: null, after: null })
}

/** Newest first. */
export function changesOf(rows: AccountRows, actId: string): StoredChange[] {
  return rows
    .where(librarian_changes, Sql`"act_id" = ? AND "undone_at" IS NULL`, actId)
    .sort((a, b) => compareTexts(b.id, a.id))
}

/** If the note, thing or fendle has changed again since, leaves it as it is and returns the reason. */
export function undoChange(context: ChangeContext, change: StoredChange): StayReason | null {
  const reason = revertChange(context, change)
  if (reason === null) context.rows.update(librarian_changes, change.id, { undone_at: context.now })
  return reason
}

export function discardChanges(context: ChangeContext, actId: string): void {
  for (const change of changesOf(context.rows, actId)) {
    revertChange(context, change)
    context.rows.remove(librarian_changes, change.id)
  }
  // Everything is where it was a moment ago.
  forgetMoves(context.rows.db)
}

function revertChange(context: ChangeContext, change: StoredChange): StayReason | null {
  const { kind, subject_id: subject } = change
  try {
    if (kind === 'note') return revertFilings(context, { kind, id: idFrom(subject) }, change)
    if (kind === 'thing') return revertFilings(context, { kind, id: idFrom(subject) }, change)
    if (kind === 'noteMade' || kind === 'noteArchived') return revertNote(context, change)
    if (kind === 'thingMade' || kind === 'thingFields') return revertThing(context, change)
    if (kind === 'deleted') return revertDeletion(context, idFrom(subject))
    return revertFendle(context, change)
  } catch (error) {
    // Safe to catch, because the write functions check every rule before they change anything.
    if (error instanceof Refusal) return { refused: error.message }
    throw error
  }
}

function revertFilings(
  context: ChangeContext,
  filed: Filed,
  change: StoredChange,
): StayReason | null {
  const { rows, now } = context
  const before: { filings: Filings; isGuess: boolean } = JSON.parse(change.before ?? '')
  const after: Filings = JSON.parse(change.after ?? '')
  const isUnchanged = isSameValue(filingsOf(rows, filed), after)
  if (!isUnchanged) return filed.kind === 'note' ? 'moved' : 'thingMoved'
  const existing = before.filings.filter(
    ([fendleId]) => liveFendle(rows, fendleId) || isOwnedByOthers(rows, fendleId),
  )
  if (existing.length === 0 && before.filings.length > 0) return 'fendleGone'
  restoreFilings(context, filed, existing)
  if (before.isGuess) {
    rows.update(notes, filed.id, { classification_is_guess: true, updated_at: now })
  }
  return null
}

function revertFendle(context: ChangeContext, change: StoredChange): StayReason | null {
  const { rows } = context
  const fendle = liveFendle(rows, idFrom(change.subject_id))
  if (!fendle) return change.kind === 'made' ? null : 'fendleGone'
  const after: Partial<FendleFields> = JSON.parse(change.after ?? '')
  const current = pickFields(fendle, Object.keys(after))
  if (!isSameValue(current, after)) return 'fendleChanged'
  if (change.kind === 'made') {
    if (hasContents(rows, fendle.id)) return 'fendleUsed'
    deleteFendle(context, fendle)
    return null
  }
  const before: Partial<FendleFields> = JSON.parse(change.before ?? '')
  changeFendle(context, fendle, before)
  return null
}

function revertDeletion(context: ChangeContext, id: FendleId): StayReason | null {
  const restored = restoreFendle(context, id, NO_CONTENTS)
  // "fendle-back" means that the fendle has already been restored.
  if (restored.ok || restored.conflict === 'fendle-back') return null
  return { refused: RESTORE_CONFLICT_WORDING[restored.conflict] }
}

/** Returns the fields always in the same order, so that their JSON can be compared. */
export function pickFields(fendle: Fendle, names: readonly string[]): Partial<FendleFields> {
  const fields = Object.entries(fieldsOf(fendle)).filter(([name]) => names.includes(name))
  return Object.fromEntries(fields)
}

function fieldsOf({ name, parent_id, description }: Fendle): FendleFields {
  return { name, parentId: parent_id, description }
}

/** Archived notes count, deleted ones don't. */
export function hasContents(rows: AccountRows, fendleId: FendleId): boolean {
  const onIt = Sql`"category_id" = ? AND "deleted_at" IS NULL`
  const inIt = Sql`"parent_id" = ? AND "deleted_at" IS NULL`
  return (
    rows.where(fendles, inIt, fendleId).length > 0 ||
    rows.where(thingFilings, onIt, fendleId).length > 0 ||
    rows
      .where(noteFilings, onIt, fendleId)
      .some(({ item_id }) => rows.find(notes, item_id)?.deleted_at === null) ||
    hasNotesOfOthers(rows, fendleId)
  )
}

/** Includes archived notes. */
export function countContents(
  rows: AccountRows,
  fendleId: FendleId,
): { notes: number; innerFendles: number } {
  const onIt = Sql`"category_id" = ? AND "deleted_at" IS NULL AND EXISTS (SELECT 1 FROM items
    WHERE account = item_categories.account AND id = item_categories.item_id AND deleted_at IS NULL)`
  const inIt = Sql`"parent_id" = ? AND "deleted_at" IS NULL`
  return {
    notes: rows.idsWhere(noteFilings, onIt, fendleId).length,
    innerFendles: rows.idsWhere(fendles, inIt, fendleId).length,
  }
}

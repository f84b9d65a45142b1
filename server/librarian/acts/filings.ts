import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { compareTexts } from '@fendles/core/values/compareTexts'
import {
  fileNote,
  raiseMembershipRevision,
  removeNoteFromFendle,
} from '../../operations/noteFilings'
import type { ChangeContext } from '../../operations/outcome'
import { fileThing, removeThingFromFendle } from '../../operations/thingFilings'
import type { AccountRows } from '../../storage/accountRows'

/** The fendles that a note or thing is on and who put it there, sorted by id. */
export type Filings = [fendleId: FendleId, by: 'user' | 'llm'][]

export type Filed = { kind: 'note'; id: NoteId } | { kind: 'thing'; id: ThingId }

export function filingsOf(rows: AccountRows, { kind, id }: Filed): Filings {
  const live = (column: string) => Sql`${quoteIdent(column)} = ? AND "deleted_at" IS NULL`
  const filings =
    kind === 'note'
      ? rows.where(noteFilings, live('item_id'), id)
      : rows.where(thingFilings, live('entity_id'), id)
  return filings
    .map(({ category_id, assigned_by }): Filings[number] => [
      category_id,
      assigned_by === 'llm' ? 'llm' : 'user',
    ])
    .sort(([a], [b]) => compareTexts(a, b))
}

export function isInbox(rows: AccountRows, id: FendleId): boolean {
  const fendle = rows.find(fendles, id)
  return fendle !== undefined && isInboxFendle({ parentId: fendle.parent_id, name: fendle.name })
}

export function isOnlyInInbox(rows: AccountRows, noteId: NoteId): boolean {
  const filings = filingsOf(rows, { kind: 'note', id: noteId })
  return filings.length > 0 && filings.every(([id]) => isInbox(rows, id))
}

/** Fendles that other people share with this person are stored in another table. */
export function isOwnedByOthers(rows: AccountRows, id: FendleId): boolean {
  return rows.find(fendles, id) === undefined
}

export function setFilings(context: ChangeContext, filed: Filed, wanted: Filings): void {
  const { rows } = context
  const current = new Map(filingsOf(rows, filed))
  const wantedIds = new Set(wanted.map(([fendleId]) => fendleId))
  for (const fendleId of current.keys()) {
    if (wantedIds.has(fendleId)) continue
    if (filed.kind === 'note') removeNoteFromFendle(context, filed.id, fendleId)
    else removeThingFromFendle(context, filed.id, fendleId)
  }
  for (const [fendleId, by] of wanted) {
    if (current.get(fendleId) === by) continue
    if (filed.kind === 'note') fileNote(context, { noteId: filed.id, fendleId, by })
    else fileThing(context, { thingId: filed.id, fendleId, by })
  }
  if (filed.kind === 'note') raiseMembershipRevision(context, filed.id)
}

/** Like `setFilings`, but a deleted filing that is restored keeps its `created_at`. */
export function restoreFilings(context: ChangeContext, filed: Filed, filings: Filings): void {
  const { rows, now } = context
  const table = filed.kind === 'note' ? noteFilings : thingFilings
  const stored = filings.filter(([fendleId]) => rows.find(table, pairId(filed.id, fendleId)))
  for (const [fendleId, by] of stored) {
    const row = { deleted_at: null, assigned_by: by, updated_at: now }
    rows.update(table, pairId(filed.id, fendleId), row)
  }
  setFilings(context, filed, filings)
}

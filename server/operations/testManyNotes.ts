import { isoNow } from '@fendles/core/dates/rowTime'
import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import { forgetMoves } from '../sharing/inView'
import type { AccountRows } from '../storage/accountRows'

/** Much faster than sending the notes from a device. */
export function saveManyNotes(rows: AccountRows, fendleId: FendleId, count: number): NoteId[] {
  const now = isoNow()
  const times = { created_at: now, updated_at: now }
  const noteIds = Array.from({ length: count }, () => newId())
  rows.saveAll(
    notes,
    noteIds.map((id) => ({
      id,
      user_id: rows.account,
      content: 'A few words. '.repeat(30),
      source: 'text',
      client_updated_at: now,
      ...times,
    })),
  )
  rows.saveAll(
    noteFilings,
    noteIds.map((id) => ({
      id: pairId(id, fendleId),
      item_id: id,
      category_id: fendleId,
      ...times,
    })),
  )
  // Everybody who sees the fendle may see these notes.
  forgetMoves(rows.db)
  return noteIds
}

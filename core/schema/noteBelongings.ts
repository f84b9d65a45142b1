import { keep_offers, named_things, note_pairs, note_related, note_sources } from './noteTables'

/**
 * Rows that belong to a note. Devices and the server delete and restore them together with it. A row about two notes is
 * deleted with either of them.
 *
 * Sub-notes and tasks follow rules of their own: `deletedWithNotes.ts` has them for devices, `noteDeletion.ts` for the
 * server. Files and recordings aren't deleted, because nobody sees them without their note.
 */
export const NOTE_BELONGINGS = [
  { table: note_sources, noteColumns: ['item_id'] },
  { table: named_things, noteColumns: ['item_id'] },
  { table: keep_offers, noteColumns: ['item_id'] },
  { table: note_related, noteColumns: ['item_id', 'related_id'] },
  { table: note_pairs, noteColumns: ['item_a', 'item_b'] },
] as const

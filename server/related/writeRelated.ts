import type { NoteId } from '@fendles/core/ids/recordId'
import { note_related, note_sources } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { type StoredMedia, storedMediaSchema } from '@fendles/core/wire/storedMedia'
import { z } from 'zod'
import type { AccountRows } from '../storage/accountRows'
import type { RelatedNote } from './findRelated'

/** Writes only changes, because each row is sent to all devices. Returns the notes that are no longer related. */
export function writeRelated(
  { rows, now }: { rows: AccountRows; now: string },
  noteId: NoteId,
  found: RelatedNote[],
): NoteId[] {
  const stored = rows.where(note_related, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
  const unmatched = new Map(stored.map((row) => [row.related_id, row]))
  for (const [rank, { id, reasonType, label, createdAt }] of found.entries()) {
    const picture = pictureOf(rows, id)
    const row = {
      id: pairId(noteId, id),
      item_id: noteId,
      related_id: id,
      rank,
      reason_type: reasonType,
      reason_label: label,
      saved_at: createdAt,
      picture: picture && JSON.stringify(picture),
    } satisfies Partial<NewRow<typeof note_related>>
    const previous = unmatched.get(id)
    unmatched.delete(id)
    if (
      previous &&
      Object.entries(row).every(([column, value]) => previous[column as keyof typeof row] === value)
    ) {
      continue
    }
    rows.save(note_related, {
      ...row,
      created_at: previous?.created_at ?? now,
      updated_at: now,
      deleted_at: null,
    })
  }
  for (const { id } of unmatched.values()) {
    rows.update(note_related, id, { deleted_at: now, updated_at: now })
  }
  return [...unmatched.keys()]
}

const mediaList = z.array(storedMediaSchema).catch([])

/**
 * A picture from the web page that the note links to. Never one of the note's own files: those are
 * private, but anybody who knows the address of this picture can open it.
 */
function pictureOf(rows: AccountRows, noteId: NoteId): StoredMedia | null {
  const source = rows.find(note_sources, noteId)
  if (!source?.media || source.deleted_at !== null) return null
  const media = mediaList.parse(JSON.parse(source.media))
  const isPicture = ({ type, url, status }: StoredMedia) =>
    (type === 'image' || type === 'poster') && url !== null && status !== 'failed'
  return media.find(isPicture) ?? null
}

import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { relatedReasonTypeSchema } from '@fendles/core/wire/notePairs'
import { storedMediaSchema } from '@fendles/core/wire/storedMedia'
import type { z } from 'zod'
import { makeRead, type Read } from '../makeRead'
import { type NamedNote, namingColumnsSql } from './noteColumns'

type RelatedNoteRow = NamedNote & {
  id: NoteId
  createdAt: string
  reasonType: string | null
  reasonLabel: string | null
  picture: string | null
  isLinked: 0 | 1
  mergeId: string | null
  keptNoteId: string | null
}

export type RelatedNote = NamedNote & {
  id: NoteId
  createdAt: string
  /**
   * Why the server thinks that the notes are related. `label` names what they have in common, such as a place. It can
   * be empty.
   */
  reason: { type: z.infer<typeof relatedReasonTypeSchema>; label: string } | null
  /** The picture of the page that the note was saved from, as stored by our server. */
  pictureUrl: string | null
  /** Whether the person linked the two notes. */
  isLinked: boolean
  /** The server's suggestion to merge the two notes, and the note that would be kept. */
  merge: { id: string; keptNoteId: string } | null
}

/**
 * Reads a note's related notes, found by the server or linked by the person. Leaves out those that the person marked as
 * unrelated, unlinked, or just merged with this one. These decisions count even before the server knows them.
 */
export function relatedNotesRead(noteId: NoteId): Read<RelatedNoteRow> {
  return makeRead(
    Sql`WITH pairs AS (
      SELECT item_b AS other, kind FROM note_pairs WHERE item_a = ?1 AND deleted_at IS NULL
      UNION ALL
      SELECT item_a, kind FROM note_pairs WHERE item_b = ?1 AND deleted_at IS NULL
    ), related AS (
      SELECT related_id AS other, rank, reason_type, reason_label, picture FROM note_related
      WHERE item_id = ?1 AND deleted_at IS NULL
    )
    SELECT note.id, ${namingColumnsSql(Sql`note`)}, note.created_at AS createdAt,
      related.reason_type AS reasonType, related.reason_label AS reasonLabel, related.picture,
      pairs.kind IS 'linked' AS isLinked, merges.id AS mergeId,
      merges.primary_item_id AS keptNoteId
    FROM (SELECT other FROM related UNION SELECT other FROM pairs) found
      CROSS JOIN items note ON note.id = found.other AND note.deleted_at IS NULL
      LEFT JOIN pairs ON pairs.other = note.id
      LEFT JOIN related ON related.other = note.id
      LEFT JOIN merge_suggestions merges ON merges.status = 'pending' AND merges.deleted_at IS NULL
        AND ?1 IN (merges.primary_item_id, merges.candidate_item_id)
        AND note.id IN (merges.primary_item_id, merges.candidate_item_id)
    WHERE pairs.kind IS NOT 'not_related' AND NOT EXISTS (
        SELECT 1 FROM merge_suggestions accepted
        WHERE accepted.status = 'accepted' AND accepted.updated_at > note.updated_at
          AND ?1 IN (accepted.primary_item_id, accepted.candidate_item_id)
          AND note.id IN (accepted.primary_item_id, accepted.candidate_item_id))
      AND (pairs.kind IS 'linked' OR related.reason_type IS NOT 'linked')
    ORDER BY isLinked DESC, related.reason_type IS 'duplicate' DESC, related.rank, note.id`,
    [noteId],
  )
}

const pictureSchema = storedMediaSchema.nullable().catch(null)

export function relatedNoteOf(row: RelatedNoteRow): RelatedNote {
  const { reasonType, reasonLabel, mergeId, keptNoteId, isLinked, ...note } = row
  const type = relatedReasonTypeSchema.safeParse(reasonType).data
  const picture = pictureSchema.parse(parsedJson(row.picture))
  return {
    ...note,
    reason: type ? { type, label: reasonLabel?.trim() ?? '' } : null,
    pictureUrl: picture?.status === 'stored' && picture.type !== 'video' ? picture.url : null,
    isLinked: isLinked === 1,
    merge: mergeId && keptNoteId ? { id: mergeId, keptNoteId } : null,
  }
}

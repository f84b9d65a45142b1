import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import {
  type OriginalKind,
  type SharedOriginal,
  sharedOriginalsSchema,
} from '@fendles/core/wire/sharedNoteDetails'
import { makeRead, type Read } from '../makeRead'

export type SharedFile = SharedOriginal & {
  noteId: NoteId
  kind: OriginalKind
  /** The shares through which the person has access. */
  grantIds: string[]
}

type FilesRow = { noteId: NoteId; details: string; grantIds: string }

/** Returns no row if the person's access to the note is missing or older than the files (`access_revision`). */
export function sharedFilesRead(noteId: NoteId): Read<FilesRow> {
  return makeRead(
    Sql`SELECT d.id AS noteId, d.details, a.grant_ids AS grantIds FROM shared_note_details d
      JOIN shared_note_access a ON a.id = d.id AND a.owner_id = d.owner_id
        AND a.access_revision >= d.access_revision
    WHERE d.id = ?`,
    [noteId],
  )
}

export function sharedFilesOf([row]: readonly FilesRow[]): SharedFile[] {
  const details = sharedOriginalsSchema.safeParse(parsedJson(row?.details)).data
  if (!row || !details) return []
  const grantIds: string[] = JSON.parse(row.grantIds)
  return (['attachments', 'recordings'] as const).flatMap((kind) =>
    details[kind].map((file) => ({ ...file, kind, noteId: row.noteId, grantIds })),
  )
}

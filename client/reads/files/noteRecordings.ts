import type { NoteId } from '@fendles/core/ids/recordId'
import type { StoredTranscript } from '@fendles/core/recordings/transcript'
import { Sql } from '@fendles/core/schema/sql'
import { makeRead, type Read } from '../makeRead'

export type NoteRecordingRow = {
  id: string
  recordedAt: string
  updatedAt: string
  durationMs: number | null
  /** Whether the server has the sound. */
  isSent: number
  /** The volume over the length of the recording, as JSON. */
  peaks: string | null
  transcriptStatus: string
  transcriptError: string | null
  /** Null if this device has nothing to upload. */
  upload: 'waiting' | 'failed' | null
  /** Why the upload failed, as shown to the person. */
  problem: string | null
}

/**
 * Reads a note's recordings. Those in someone else's note can be played, but have no `peaks` and no transcript. They are
 * skipped while they are being uploaded (no `byteVersion`), and if the row with the person's access to the note is
 * missing or older than they are (`access_revision`).
 */
export function noteRecordingsRead(noteId: NoteId): Read<NoteRecordingRow> {
  return makeRead(
    Sql`SELECT r.id AS id, r.recorded_at AS recordedAt, r.updated_at AS updatedAt,
      r.duration_ms AS durationMs, r.audio_uploaded AS isSent, r.peaks,
      r.transcript_status AS transcriptStatus, r.transcript_error AS transcriptError,
      f.state AS upload, f.last_error AS problem
    FROM recordings r LEFT JOIN files_to_send f ON f.id = r.id
    WHERE r.item_id = ?1 AND r.deleted_at IS NULL
    UNION ALL SELECT theirs.value ->> 'id', d.updated_at, d.updated_at,
      theirs.value ->> 'durationMs', 1, NULL, 'none', NULL, NULL, NULL
    FROM shared_note_details d JOIN shared_note_access a
        ON a.id = d.id AND a.access_revision >= d.access_revision
      JOIN json_each(d.details, '$.recordings') theirs ON theirs.value ->> 'byteVersion' IS NOT NULL
    WHERE d.id = ?1 ORDER BY recordedAt, id`,
    [noteId],
  )
}

/** Read separately, because a transcript can be long. */
export function transcriptRead(recordingId: string): Read<StoredTranscript> {
  return makeRead(
    Sql`SELECT transcript_text AS text, transcript_words AS words, speaker_names AS speakerNames
    FROM recordings WHERE id = ?`,
    [recordingId],
  )
}

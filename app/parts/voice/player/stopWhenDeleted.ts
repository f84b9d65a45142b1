import { appLog } from '@fendles/app/base/frame/appLog'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { makeRead, readOnce } from '@fendles/client/reads/makeRead'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { RecordingPlayer } from './createRecordingPlayer'

/** Stops the player if its recording or note is deleted or no longer shared with this person. */
export function stopWhenDeleted(player: RecordingPlayer) {
  return ({ db }: Pick<LibraryClient, 'db'>): (() => void) => {
    async function stopIfGone(): Promise<void> {
      const playback = player.getSnapshot()
      if (!playback) return
      const [gone] = await readOnce(db, goneRead(playback.noteId, playback.at.recordingId))
      if (gone) player.stopNote(playback.noteId)
    }
    return db.onChange(['items', 'recordings', 'shared_note_access'], () => {
      stopIfGone().catch((error) => appLog.warn('recordings.deleted', { cause: String(error) }))
    })
  }
}

const goneRead = (noteId: NoteId, recordingId: string) =>
  makeRead<{ id: string }>(
    Sql`SELECT r.id FROM recordings r LEFT JOIN items note ON note.id = r.item_id
    WHERE r.id = ? AND (r.deleted_at IS NOT NULL OR note.deleted_at IS NOT NULL)
    UNION ALL SELECT wanted.id FROM (SELECT ? AS id) wanted
    WHERE wanted.id NOT IN (SELECT id FROM items)
      AND wanted.id NOT IN (SELECT id FROM shared_note_access)
    LIMIT 1`,
    [recordingId, noteId],
  )

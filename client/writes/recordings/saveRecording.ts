import type { NoteId } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { addSound } from '../files/addSound'
import { readKnownMembership } from '../note-document/changeStoredDocument'
import { isDeletedHere } from '../note-document/noteSyncState'
import { deleteNotes, restoreNotes } from '../notes/deleteNotes'
import type { DraftRecording } from '../notes/unfinishedNote'
import type { WriteContext } from '../runWrite'
import { forgetRecordingDraft } from './recordingDrafts'

export type NewRecording = DraftRecording & { noteId: NoteId }

/** The sound file must already be at its `soundPath`. */
export async function saveRecording(ctx: WriteContext, recording: NewRecording): Promise<void> {
  const { noteId } = recording
  // If the person deleted the note while recording, add the recording and delete the note again. Otherwise the server
  // would restore the note when the recording arrives.
  const wasNoteDeleted = await isDeletedHere(ctx.tx, noteId)
  if (wasNoteDeleted) await restoreNotes(ctx, [noteId])
  await insertRecording(ctx, recording)
  if (wasNoteDeleted) await deleteNotes(ctx, [noteId])
}

async function insertRecording(ctx: WriteContext, recording: NewRecording): Promise<void> {
  const { recordingId: id, noteId: itemId, byteSize, ...details } = recording
  const { recordedAt, durationMs, peaks, liveWords, liveWordsEndMs } = details
  await ctx.insert(recordings, {
    id,
    item_id: itemId,
    recorded_at: recordedAt,
    duration_ms: durationMs,
    peaks,
    live_words: liveWords,
    live_words_end_ms: liveWordsEndMs,
    created_at: ctx.now,
    updated_at: ctx.now,
  })
  await ctx.queue({
    entity: 'recording',
    entityId: id,
    op: 'upsert',
    payload: { itemId, ...details, noteIsDraft: false },
    knownMembership: await readKnownMembership(ctx.tx, itemId),
  })
  await addSound(ctx, { recordingId: id, noteId: itemId, byteSize })
  await forgetRecordingDraft(ctx, id)
}

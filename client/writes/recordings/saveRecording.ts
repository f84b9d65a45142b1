import type { NoteId } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { addSound } from '../files/addSound'
import { isDeletedHere } from '../note-document/noteSyncState'
import { deleteNotes, restoreNotes } from '../notes/deleteNotes'
import type { WriteContext } from '../runWrite'
import { forgetRecordingDraft } from './recordingDrafts'

export type NewRecording = {
  recordingId: string
  noteId: NoteId
  recordedAt: string
  byteSize: number
  durationMs: number
  peaks: number[] | null
  /** How much of the recording the live transcript covers, and until when. */
  liveWords: 'all' | 'some' | 'none'
  liveWordsEndMs: number | null
}

/**
 * Adds a recording to a note, and queues it with its file, which is already at its `soundPath`. If the note was
 * deleted here during the recording, it is restored, given the recording and deleted again. Otherwise the new recording
 * would bring the note back, and undoing the deletion wouldn't bring back the recording.
 */
export async function saveRecording(ctx: WriteContext, recording: NewRecording): Promise<void> {
  const { noteId } = recording
  const isUnwanted = await isDeletedHere(ctx.tx, noteId)
  if (isUnwanted) await restoreNotes(ctx, [noteId])
  await insertRecording(ctx, recording)
  if (isUnwanted) await deleteNotes(ctx, [noteId])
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
  })
  await addSound(ctx, { recordingId: id, noteId: itemId, byteSize })
  await forgetRecordingDraft(ctx, id)
}

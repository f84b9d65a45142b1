import { soundPath } from '@fendles/core/files/filePaths'
import type { NoteId } from '@fendles/core/ids/recordId'
import { peaksOfSound } from '@fendles/core/recordings/peaksOfSound'
import { WAV_HEADER_BYTES, wavDurationMs, wavHeader } from '@fendles/core/recordings/wavFile'
import { Sql } from '@fendles/core/schema/sql'
import { readLibraryFact, readLibraryFactsWithPrefix } from '../database/libraryFactTable'
import { addSound } from '../writes/files/addSound'
import { makeNote } from '../writes/notes/makeNote'
import {
  type DraftRecording,
  readUnfinishedNote,
  UnreadableDraftError,
  writeUnfinishedNote,
} from '../writes/notes/unfinishedNote'
import {
  forgetRecordingDraft,
  RECORDING_DRAFT_PREFIX,
  type RecordingDraft,
} from '../writes/recordings/recordingDrafts'
import { saveRecording } from '../writes/recordings/saveRecording'
import type { WriteContext } from '../writes/runWrite'
import type { WritableLibrary } from '../writes/writableLibrary'
import { wasCreatedInThisRun } from './createdFiles'
import type { LibraryFiles } from './libraryFiles'

/** A longer recording, of about ten minutes, gets no waveform, because reading all of it takes too much memory. */
const MAX_BYTES_FOR_PEAKS = 20_000_000

type InterruptedRecording = RecordingDraft &
  Pick<DraftRecording, 'recordingId' | 'byteSize' | 'peaks'>

export type LibraryWithFiles = WritableLibrary & { files: LibraryFiles }

/** Saves recordings that were interrupted when the app was killed: in their note or draft, or as a new note. */
export async function recoverRecordings({ db, files, write }: LibraryWithFiles): Promise<void> {
  const drafts = await readLibraryFactsWithPrefix(db, RECORDING_DRAFT_PREFIX)
  for (const [name, stored] of drafts) {
    const recordingId = name.slice(RECORDING_DRAFT_PREFIX.length)
    const draft: RecordingDraft = JSON.parse(stored)
    const path = soundPath(recordingId)
    if (wasCreatedInThisRun(path)) continue
    const byteSize = (await files.size(path)) ?? 0
    if (byteSize <= WAV_HEADER_BYTES) {
      await write(forgetRecordingDraft, recordingId)
      continue
    }
    // The header was written when the recording began, so it contains the wrong length.
    await files.write(path, wavHeader(byteSize), 0)
    const peaks =
      byteSize > MAX_BYTES_FOR_PEAKS
        ? null
        : peaksOfSound(await files.readEnd(path, byteSize - WAV_HEADER_BYTES))
    await write(saveInterruptedRecording, { ...draft, recordingId, byteSize, peaks })
  }
}

async function saveInterruptedRecording(
  ctx: WriteContext,
  interrupted: InterruptedRecording,
): Promise<void> {
  const { recordingId, byteSize, peaks, noteId, recordedAt } = interrupted
  // Opening the new note may have recovered the recording in the meantime.
  if ((await readLibraryFact(ctx.tx, RECORDING_DRAFT_PREFIX + recordingId)) === null) return
  const sql = Sql`SELECT item_id AS noteId FROM recordings WHERE id = ?`
  const savedRecording = await ctx.tx.get<{ noteId: NoteId }>(sql, [recordingId])
  // An earlier version of the app may have saved the recording already. Then only its sound still has to be sent.
  if (savedRecording) {
    await addSound(ctx, { ...savedRecording, recordingId, byteSize })
    return forgetRecordingDraft(ctx, recordingId)
  }
  const recording: DraftRecording = {
    recordingId,
    recordedAt,
    byteSize,
    durationMs: wavDurationMs(byteSize),
    peaks,
    // The note may already contain part of the transcript. The server adds the rest.
    liveWords: 'some',
    liveWordsEndMs: null,
  }
  if (await addToDraft(ctx, noteId, recording)) return
  const noteSql = Sql`SELECT id FROM items WHERE id = ? AND deleted_at IS NULL`
  const note =
    (await ctx.tx.get<{ id: NoteId }>(noteSql, [noteId])) ??
    (await makeNote(ctx, { content: ' ', source: 'voice' }))
  await saveRecording(ctx, { ...recording, noteId: note.id })
}

/**
 * Adds a recording to the new note that the person hasn't saved yet. Returns false if the recording
 * belongs to another note.
 */
async function addToDraft(
  ctx: WriteContext,
  noteId: NoteId,
  recording: DraftRecording,
): Promise<boolean> {
  const unfinished = await readUnfinishedNote(ctx.tx).catch(noneIfUnreadable)
  if (unfinished?.noteId !== noteId) return false
  const recordings = [...unfinished.recordings, recording]
  await writeUnfinishedNote(ctx, { ...unfinished, recordings })
  await forgetRecordingDraft(ctx, recording.recordingId)
  return true
}

function noneIfUnreadable(error: unknown): null {
  if (error instanceof UnreadableDraftError) return null
  throw error
}

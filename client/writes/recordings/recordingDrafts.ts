import type { NoteId } from '@fendles/core/ids/recordId'
import { writeLibraryFact } from '../../database/libraryFactTable'
import type { WriteContext } from '../runWrite'

export const RECORDING_DRAFT_PREFIX = 'recording-draft:'

export type RecordingDraft = { noteId: NoteId; recordedAt: string }

/** Registers a recording as soon as it starts, so that nothing is lost in a crash. */
export async function beginRecording(
  ctx: WriteContext,
  { recordingId, ...draft }: RecordingDraft & { recordingId: string },
): Promise<void> {
  await writeLibraryFact(ctx.tx, RECORDING_DRAFT_PREFIX + recordingId, JSON.stringify(draft))
}

export async function forgetRecordingDraft(ctx: WriteContext, recordingId: string): Promise<void> {
  await writeLibraryFact(ctx.tx, RECORDING_DRAFT_PREFIX + recordingId, null)
}

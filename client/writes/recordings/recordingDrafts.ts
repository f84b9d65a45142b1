import type { NoteId } from '@fendles/core/ids/recordId'
import { removeClientState, writeClientState } from '../../database/clientState'
import type { WriteContext } from '../runWrite'

export const RECORDING_DRAFT_PREFIX = 'recording-draft:'

export type RecordingDraft = { noteId: NoteId; recordedAt: string }

/** Notes a recording down from its first moment, so that a crash can't lose what was said. */
export async function beginRecording(
  ctx: WriteContext,
  { recordingId, ...draft }: RecordingDraft & { recordingId: string },
): Promise<void> {
  await writeClientState(ctx.tx, RECORDING_DRAFT_PREFIX + recordingId, JSON.stringify(draft))
}

/** For one that is saved, or thrown away. */
export async function forgetRecordingDraft(ctx: WriteContext, recordingId: string): Promise<void> {
  await removeClientState(ctx.tx, RECORDING_DRAFT_PREFIX + recordingId)
}

import { speakerNamesSchema } from '@fendles/core/recordings/transcriptWord'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { recordings } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { restoreEditedNote } from './noteDeletion'
import { noteOf } from './noteOf'
import { APPLIED, type OperationContext, type OpOf, type Outcome } from './outcome'

/** The audio is uploaded separately. */
export function applyRecording(context: OperationContext, op: OpOf<'recording'>): Outcome {
  const { rows, now, madeAt } = context
  const { entityId: id } = op
  if (op.op === 'delete') {
    rows.update(recordings, id, { deleted_at: madeAt, updated_at: now })
    return APPLIED
  }
  const { speaker, ...payload } = op.payload
  const details = columnsOf(recordings, payload)
  const stored = rows.find(recordings, id)
  if (stored) {
    // Changes made after the deletion restore the recording. Older ones that arrive late don't.
    const isRestored = stored.deleted_at !== null && stored.deleted_at < madeAt
    rows.update(recordings, id, {
      ...details,
      // A merge may have moved the recording to another note without the device knowing.
      item_id: undefined,
      ...(speaker !== undefined && { speaker_names: withName(stored, speaker, payload) }),
      updated_at: now,
      ...(isRestored && { deleted_at: null }),
    })
    return APPLIED
  }
  const item_id = noteOf(context, op.payload.itemId).id
  rows.insert(recordings, { ...details, id, item_id, created_at: madeAt, updated_at: now })
  restoreEditedNote(context, item_id)
  return APPLIED
}

/** Only changes one speaker, because two devices may each name a different one. */
function withName(
  { speaker_names }: StoredRow<typeof recordings>,
  speaker: string,
  { speakerNames }: OpOf<'recording'>['payload'],
): Record<string, string> {
  const { [speaker]: _, ...others } = speakerNamesSchema.parse(parsedJson(speaker_names))
  const name = speakerNames?.[speaker]
  return name ? { ...others, [speaker]: name } : others
}

import { speakerNamesSchema } from '@fendles/core/recordings/transcriptWord'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { WriteContext } from '../runWrite'
import { sendRecordingChanges } from './sendRecordingChanges'

/** An empty name restores the default, such as "Speaker 2". */
export async function nameSpeaker(
  ctx: WriteContext,
  { recordingId, speaker, name }: { recordingId: string; speaker: string; name: string },
): Promise<void> {
  const sql = Sql`SELECT speaker_names AS names FROM recordings WHERE id = ?`
  const row = await ctx.tx.get<{ names: string | null }>(sql, [recordingId])
  if (!row) return
  const { [speaker]: _, ...others } = speakerNamesSchema.parse(parsedJson(row.names))
  const speakerNames = name === '' ? others : { ...others, [speaker]: name }
  await ctx.update(recordings, recordingId, { speaker_names: speakerNames, updated_at: ctx.now })
  await sendRecordingChanges(ctx, recordingId, { speakerNames, speaker })
}

import { idFrom } from '@fendles/core/ids/recordId'
import { TRANSCRIPT_ERROR_NO_TRANSCRIBER } from '@fendles/core/recordings/transcriptErrors'
import { Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'

/** Recordings from before the server had a transcriber get their words once it has one. */
export function takeUpRecordings({ db, jobs, transcriber }: ServerContext): void {
  if (!transcriber) return
  const waiting = db
    .prepare(
      Sql`SELECT account, id FROM recordings WHERE transcript_error = ? AND deleted_at IS NULL`,
    )
    .all(TRANSCRIPT_ERROR_NO_TRANSCRIBER)
  for (const { account, id } of waiting) {
    jobs.add({ kind: 'transcribe', account: idFrom(String(account)), subject: String(id) })
  }
}

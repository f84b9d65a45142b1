import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import type { ServerContext } from '../context'
import { accountRows } from '../storage/accountRows'
import { PROBLEMS } from './transcribeRecording'

/** Retries transcriptions that failed because the transcriber was missing or couldn't be reached. */
export function transcribeWaitingRecordings({ db, jobs, transcriber }: ServerContext): void {
  if (!transcriber) return
  const waiting = db
    .prepare(
      Sql`SELECT account, id FROM recordings WHERE transcript_error IN (?, ?) AND deleted_at IS NULL`,
    )
    .all(PROBLEMS.noTranscriber, PROBLEMS.notReached)
  for (const { account, id } of waiting) {
    jobs.add({ kind: 'transcribe', account: idFrom(String(account)), subject: String(id) })
  }
}

/** Transcription skips deleted recordings, so a restored recording may still need a transcript. */
export function transcribeRestoredRecording(
  { db, jobs }: Pick<ServerContext, 'db' | 'jobs'>,
  account: AccountId,
  id: string,
): void {
  const recording = accountRows(db, account).find(recordings, id)
  const isWaiting = ['waiting', 'transcribing'].includes(recording?.transcript_status ?? '')
  if (!isWaiting || recording?.deleted_at !== null || !recording.audio_uploaded) return
  jobs.addNew({ kind: 'transcribe', account, subject: id })
}

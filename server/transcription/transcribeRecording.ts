import { isoNow } from '@fendles/core/dates/rowTime'
import { speakerTurns } from '@fendles/core/recordings/speakerTurns'
import {
  TRANSCRIPT_ERROR_AI_OFF,
  TRANSCRIPT_ERROR_NO_TRANSCRIBER,
} from '@fendles/core/recordings/transcriptErrors'
import type { RecordingWord } from '@fendles/core/recordings/transcriptWord'
import { wavDurationMs } from '@fendles/core/recordings/wavFile'
import { recordings } from '@fendles/core/schema/noteTables'
import type { RowChanges } from '@fendles/core/schema/rowTypes'
import { APIError } from 'openai'
import type { Transcriber, Transcript } from '../ai/transcriber'
import type { ServerContext } from '../context'
import { filePath } from '../files/filePaths'
import type { Job } from '../jobs/jobs'
import { isAiAllowed } from '../people/personSettings'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { addTranscript } from './addTranscript'
import { shiftWordTimes } from './shiftWordTimes'
import { mayBeSpeech, soundPieces } from './soundPieces'

/** Why a recording has no transcript. The app shows the last two texts as they are. */
export const PROBLEMS = {
  aiOff: TRANSCRIPT_ERROR_AI_OFF,
  noTranscriber: TRANSCRIPT_ERROR_NO_TRANSCRIBER,
  notReached: 'the transcriber could not be reached',
  refused: 'the transcriber could not read this sound',
}

/** HTTP statuses about the sound itself. Others, such as 401 for a wrong key, can be resolved, so the job is retried. */
const SOUND_REJECTED = [400, 413, 415, 422]
/** HTTP statuses for a wrong model or address, which somebody has to correct in the server's settings. */
const SETUP_REJECTED = [403, 404]
/**
 * If the model or address is wrong, give up after this many retries, which take about four hours. The server tries
 * again when it restarts.
 */
const MAX_RETRIES = 10

export async function transcribeRecording(
  { db, files, filing, settings, transcriber, wakeUps }: ServerContext,
  { account, subject: id, tries }: Job & { tries: number },
  stopped: AbortSignal,
): Promise<void> {
  const rows = accountRows(db, account)
  const recording = rows.find(recordings, id)
  const file = files.find(account, id)
  if (recording?.deleted_at !== null || !file?.received) return
  if (recording.transcript_status === 'done') return
  const save = (changes: RowChanges<typeof recordings>) =>
    rows.update(recordings, id, { ...changes, updated_at: isoNow() })
  const fail = (transcript_error: string) => save({ transcript_status: 'failed', transcript_error })

  if (!isAiAllowed(db, account)) return void fail(PROBLEMS.aiOff)
  if (!transcriber) return void fail(PROBLEMS.noTranscriber)

  save({ transcript_status: 'transcribing', transcript_error: null })
  wakeUps.wake(account)
  let transcript: Transcript
  try {
    const path = filePath(settings.dataFolder, account, file)
    transcript = await transcriptOf(path, transcriber(account), stopped)
  } catch (error) {
    if (stopped.aborted) throw error
    const status = (error instanceof APIError && error.status) || 0
    const isSoundRejected = SOUND_REJECTED.includes(status)
    fail(isSoundRejected ? PROBLEMS.refused : PROBLEMS.notReached)
    wakeUps.wake(account)
    if (isSoundRejected || (SETUP_REJECTED.includes(status) && tries >= MAX_RETRIES)) return
    // Makes the job run again.
    throw error
  }

  const { text, words } = transcript
  transaction(db, () => {
    // The recording was deleted in the meantime, so its words don't belong in the note.
    if (rows.find(recordings, id)?.deleted_at !== null) return
    save({
      transcript_status: text === '' ? 'no_speech' : 'done',
      transcript_text: text || null,
      transcript_words: words.length > 0 ? words : null,
      speaker_count: new Set(speakerTurns(words).map(({ speaker }) => speaker)).size || null,
      duration_ms: recording.duration_ms ?? wavDurationMs(file.received?.byteSize ?? 0),
    })
    if (addTranscript(rows, id, isoNow())) filing.fileSoon(account)
  })
}

/** Gives up on a recording that has repeatedly crashed the server. The person can request the transcript again. */
export function failRecording({ db }: ServerContext, { account, subject: id }: Job): void {
  const rows = accountRows(db, account)
  if (rows.find(recordings, id)?.transcript_status !== 'transcribing') return
  const failure = { transcript_status: 'failed', transcript_error: PROBLEMS.refused }
  rows.update(recordings, id, { ...failure, updated_at: isoNow() })
}

async function transcriptOf(
  path: string,
  transcriber: Transcriber,
  stopped: AbortSignal,
): Promise<Transcript> {
  const texts: string[] = []
  const words: RecordingWord[] = []
  for await (const { samples, startSeconds } of soundPieces(path)) {
    if (!mayBeSpeech(samples)) continue
    const piece = await transcriber(samples, stopped)
    if (piece.text === '') continue
    if (words.length > 0) {
      words.push({ text: ' ', start: startSeconds, end: startSeconds, type: 'spacing' })
    }
    texts.push(piece.text)
    words.push(...shiftWordTimes(piece.words, startSeconds))
  }
  return { text: texts.join(' '), words }
}

import { newId } from '@fendles/core/ids/recordId'
import { isBlank } from '@fendles/core/ids/textFolding'
import { appendSpoken } from '@fendles/core/recordings/appendSpoken'
import { type RecordingWord, recordingWordSchema } from '@fendles/core/recordings/transcriptWord'
import { note_text_changes, recordings } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { z } from 'zod'
import { mayBeFiledAgain } from '../filing/fileNewNote'
import { textOfNote } from '../filing/noteStems'
import { refreshNote, writeNote } from '../notes/changeNoteText'
import type { AccountRows } from '../storage/accountRows'
import { lengthHeardLive } from './heardLive'

/**
 * Adds the words of a recording to its note, except those that were added live during recording. Does this only once,
 * because the person may have deleted the words since. Returns whether the note should be filed again.
 */
export function addTranscript(rows: AccountRows, recordingId: string, now: string): boolean {
  const recording = rows.find(recordings, recordingId)
  if (!recording?.transcript_text || recording.text_step_at !== null) return false
  rows.update(recordings, recordingId, { text_step_at: now })
  // A deleted note gets the transcript too, because it may be restored.
  const note = refreshNote(rows, recording.item_id, now)
  if (!note) return false
  const missingText = missingTranscript(recording, note.content)
  if (missingText === '') return false

  const before = note.content
  const after = appendSpoken(before, missingText)
  // An empty note had no text to file it by, so file it again.
  const isFiledAnew = isBlank(textOfNote(note)) && mayBeFiledAgain(rows, note)
  writeNote({ rows, now }, note, {
    body: diffToEdits(before, after),
    writer: 'pipeline',
    row: { classification_status: isFiledAnew ? 'pending' : undefined, updated_at: now },
  })
  rows.insert(note_text_changes, {
    id: newId(),
    item_id: note.id,
    recording_id: recordingId,
    kind: missingText === recording.transcript_text?.trim() ? 'words_added' : 'rest_added',
    before_content: before,
    after_content: after,
    created_at: now,
    updated_at: now,
  })
  return isFiledAnew
}

function missingTranscript(recording: StoredRow<typeof recordings>, note: string): string {
  const { live_words: live, live_words_end_ms: heardUntilMs } = recording
  const transcript = recording.transcript_text ?? ''
  if (live === 'all') return ''
  if (live === 'none') return transcript
  const words = z.array(recordingWordSchema).parse(JSON.parse(recording.transcript_words ?? '[]'))
  // Some models don't return the time of each word.
  const whole = words.length > 0 ? words.map(({ text }) => text).join('') : transcript
  const byTime = heardUntilMs === null ? 0 : lengthUntil(words, heardUntilMs / 1000)
  const lengthInNote = Math.max(byTime, lengthHeardLive(whole, note))
  return whole
    .slice(lengthInNote)
    .replace(/^[\s,.;:!?…、。！？]+/, '')
    .trimEnd()
}

function lengthUntil(words: readonly RecordingWord[], seconds: number): number {
  const first = words.findIndex((word) => isWord(word) && word.start >= seconds)
  const until = first < 0 ? words : words.slice(0, first)
  return until.reduce((length, { text }) => length + text.length, 0)
}

const isWord = ({ type }: RecordingWord) => type === undefined

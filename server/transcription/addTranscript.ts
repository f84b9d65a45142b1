import { newId } from '@fendles/core/ids/recordId'
import { appendSpoken } from '@fendles/core/recordings/appendSpoken'
import { type RecordingWord, recordingWordSchema } from '@fendles/core/recordings/transcriptWord'
import { note_text_changes, recordings } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { z } from 'zod'
import { currentNote, writeNote } from '../notes/changeNoteText'
import type { AccountRows } from '../storage/accountRows'

/**
 * Puts the words of a recording into its note that the phone didn't hear live. Once: after that they
 * are the person's, who may have undone it.
 */
export function addTranscript(rows: AccountRows, recordingId: string, now: string): void {
  const recording = rows.find(recordings, recordingId)
  if (!recording?.transcript_text || recording.text_step_at !== null) return
  rows.update(recordings, recordingId, { text_step_at: now })
  const note = currentNote(rows, recording.item_id, now)
  const spoken = missingTranscript(recording)
  if (note?.deleted_at !== null || spoken === '') return

  const before = note.content
  const after = appendSpoken(before, spoken)
  writeNote({ rows, now }, note, {
    body: diffToEdits(before, after),
    writer: 'pipeline',
    row: { updated_at: now },
  })
  rows.insert(note_text_changes, {
    id: newId(),
    item_id: note.id,
    recording_id: recordingId,
    kind: recording.live_words === 'none' ? 'words_added' : 'rest_added',
    before_content: before,
    after_content: after,
    created_at: now,
    updated_at: now,
  })
}

function missingTranscript(recording: StoredRow<typeof recordings>): string {
  if (recording.live_words === 'all') return ''
  if (recording.live_words === 'none') return recording.transcript_text ?? ''
  const words = z.array(recordingWordSchema).parse(JSON.parse(recording.transcript_words ?? '[]'))
  const heardUntil = (recording.live_words_end_ms ?? 0) / 1000
  const first = words.findIndex((word) => isWord(word) && word.start >= heardUntil)
  if (first < 0) return ''
  const rest = words.slice(first).map(({ text }) => text)
  return rest.join('').trim()
}

const isWord = ({ type }: RecordingWord) => type === undefined

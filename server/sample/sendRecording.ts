import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { isoNow } from '@fendles/core/dates/rowTime'
import { peaksOfSound } from '@fendles/core/recordings/peaksOfSound'
import type { RecordingWord } from '@fendles/core/recordings/transcriptWord'
import { WAV_HEADER_BYTES, wavDurationMs } from '@fendles/core/recordings/wavFile'
import { notes } from '@fendles/core/schema/notes'
import { recordings } from '@fendles/core/schema/noteTables'
import { paths } from '@fendles/core/wire/paths'
import { audioUploadResponseSchema } from '@fendles/core/wire/uploads'
import type { Ask } from '../people/sessionClient'
import type { AccountRows } from '../storage/accountRows'
import { sampleId, sampleNoteId } from './sampleOperations'
import type { SampleNote, SampleSpeech } from './sampleTypes'

const SOUNDS = join(import.meta.dirname, 'sounds')

/** Uploads a note's recording together with its transcript, so that it needn't be transcribed. */
export async function sendRecording(rows: AccountRows, ask: Ask, note: SampleNote): Promise<void> {
  if (!note.recording) return
  const { sound, speech } = note.recording
  const bytes = await readFile(join(SOUNDS, `${sound}.wav`))
  const id = sampleId(`recording ${sound}`)
  const noteId = sampleNoteId(note.note)
  const madeAt = rows.find(notes, noteId)?.created_at ?? isoNow()
  rows.save(recordings, {
    id,
    item_id: noteId,
    recorded_at: madeAt,
    duration_ms: wavDurationMs(bytes.length),
    peaks: peaksOfSound(bytes.subarray(WAV_HEADER_BYTES)),
    live_words: 'all',
    transcript_status: 'done',
    transcript_text: speech.map(({ text }) => text).join(' '),
    transcript_words: speech.flatMap(wordsOf),
    text_step_at: madeAt,
    created_at: madeAt,
    updated_at: madeAt,
  })
  const answer = await ask(paths.files.uploadAudio, { method: 'POST', body: { recordingId: id } })
  const { uploadUrl } = audioUploadResponseSchema.parse(await answer.json())
  if (!uploadUrl) return
  const sent = await fetch(uploadUrl, { method: 'PUT', body: bytes })
  if (!sent.ok) throw new Error(`The recording “${sound}” was refused: ${await sent.text()}`)
}

function wordsOf({ speaker, text, starts, end }: SampleSpeech): RecordingWord[] {
  return text.split(' ').flatMap((word, index) => {
    const start = starts[index] ?? end
    const next = starts[index + 1] ?? end
    const spacing = { text: ' ', start: next, end: next, type: 'spacing' }
    return [{ text: word, start, end: next, speaker }, spacing]
  })
}

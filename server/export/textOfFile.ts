import { transcriptText } from '@fendles/core/recordings/transcript'
import { recordings } from '@fendles/core/schema/noteTables'
import type { AccountRows } from '../storage/accountRows'
import { file_words } from '../storage/serverTables'

/** The transcript of a recording, or the text in a picture or document, including the person's corrections. */
export function textOfFile(rows: AccountRows, fileId: string): string | null {
  const sound = rows.find(recordings, fileId)
  const words = sound
    ? transcriptText({
        text: sound.transcript_text,
        words: sound.transcript_words,
        speakerNames: sound.speaker_names,
      })
    : rows.find(file_words, fileId)?.words.trim()
  return words || null
}

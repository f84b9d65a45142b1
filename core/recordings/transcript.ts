import { z } from 'zod'
import { parsedJson } from '../values/parsedJson'
import { type SpokenParagraph, spokenParagraphs } from './spokenParagraphs'
import { type RecordingWord, recordingWordSchema, speakerNamesSchema } from './transcriptWord'

export type StoredTranscript = {
  text: string | null
  /** The words with their timestamps, as JSON. */
  words: string | null
  /** Keyed by speaker id, as JSON. */
  speakerNames: string | null
}

type Transcript = {
  text: string
  /** Empty if the transcript has no timestamps. */
  words: RecordingWord[]
  paragraphs: SpokenParagraph[]
}

const wordsSchema = z.array(recordingWordSchema).catch([])

export function readTranscript(stored: StoredTranscript): Transcript {
  const words = wordsSchema.parse(parsedJson(stored.words))
  const names = speakerNamesSchema.parse(parsedJson(stored.speakerNames))
  return { text: stored.text ?? '', words, paragraphs: spokenParagraphs(words, names) }
}

export function transcriptText(stored: StoredTranscript): string {
  const { text, words, paragraphs } = readTranscript(stored)
  if (words.length === 0) return text.trim()
  return paragraphs
    .map(({ start, end, speaker }) => {
      const texts = words.slice(start, end).map((word) => word.text)
      const who = speaker ? `${speaker.name || speaker.numbered}: ` : ''
      return `${who}${texts.join('').trim()}`
    })
    .join('\n\n')
}

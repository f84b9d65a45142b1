import { z } from 'zod'
import { parsedJson } from '../values/parsedJson'
import { type SpokenParagraph, spokenParagraphs } from './spokenParagraphs'
import { type RecordingWord, recordingWordSchema, speakerNamesSchema } from './transcriptWord'

export type StoredTranscript = {
  text: string | null
  /** With their moments, as JSON. */
  words: string | null
  /** By the speakers' ids, as JSON. */
  speakerNames: string | null
}

type Transcript = {
  text: string
  /** None from transcribers that tell no moments. */
  words: RecordingWord[]
  paragraphs: SpokenParagraph[]
}

const wordsSchema = z.array(recordingWordSchema).catch([])

export function readTranscript(stored: StoredTranscript): Transcript {
  const words = wordsSchema.parse(parsedJson(stored.words))
  const names = speakerNamesSchema.parse(parsedJson(stored.speakerNames))
  return { text: stored.text ?? '', words, paragraphs: spokenParagraphs(words, names) }
}

/** What was said, with the names of those who said it. */
export function transcriptText(stored: StoredTranscript): string {
  const { text, words, paragraphs } = readTranscript(stored)
  if (words.length === 0) return text.trim()
  return paragraphs
    .map(({ start, end, speaker }) => {
      const said = words.slice(start, end).map((word) => word.text)
      const who = speaker ? `${speaker.name || speaker.numbered}: ` : ''
      return `${who}${said.join('').trim()}`
    })
    .join('\n\n')
}

import { at } from '../values/at'
import { firstIndex } from '../values/firstIndex'
import { speakerTurns } from './speakerTurns'
import type { RecordingWord } from './transcriptWord'

export type Speaker = {
  id: string
  /** Empty if the speaker hasn't been named. */
  name: string
  /** "Speaker 2" */
  numbered: string
}

/** The words from `start` up to, but not including, `end`. */
export type SpokenParagraph = {
  start: number
  end: number
  /** Set where a speaker begins. Null elsewhere, and if there is only one speaker. */
  speaker: Speaker | null
}

/** A paragraph ends with the first sentence that is complete after this many words. */
const MIN_WORDS = 40
/** If no sentence ends by then, the paragraph ends in the middle of one. */
const MAX_WORDS = 120

export function spokenParagraphs(
  words: readonly RecordingWord[],
  names: Record<string, string>,
): SpokenParagraph[] {
  const turns = speakerTurns(words)
  const speakers = [...new Set(turns.map(({ speaker }) => speaker))]
  return turns.flatMap(({ speaker, start, end }) => {
    const numbered = `Speaker ${speakers.indexOf(speaker) + 1}`
    const heading = speaker === null ? null : { id: speaker, name: names[speaker] ?? '', numbered }
    return paragraphEnds(words, { start, end }).map((paragraphEnd, index, ends) => ({
      start: index === 0 ? start : at(ends, index - 1),
      end: paragraphEnd,
      speaker: index === 0 ? heading : null,
    }))
  })
}

function paragraphEnds(
  words: readonly RecordingWord[],
  { start, end }: { start: number; end: number },
): number[] {
  const ends: number[] = []
  let count = 0
  let isEnough = false
  for (let index = start; index < end; index++) {
    const { text, type } = at(words, index)
    if (type === 'spacing') continue
    if (isEnough) {
      ends.push(index)
      count = 0
    }
    count++
    const isSentence = /[.!?…。！？]$/.test(text.trim())
    isEnough = count >= (isSentence ? MIN_WORDS : MAX_WORDS)
  }
  return [...ends, end]
}

/** The index of the last word that has begun by `seconds`. -1 before the first word. */
export function wordAt(words: readonly RecordingWord[], seconds: number): number {
  let index = firstIndex(words, ({ start }) => start > seconds) - 1
  while (words[index]?.type === 'spacing') index--
  return index
}

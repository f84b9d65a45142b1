import type { RecordingWord } from '@fendles/core/recordings/transcriptWord'

type TimedWord = { word: string; start: number; end: number }

/**
 * Splits the transcript into its timed words and the text between them, such as punctuation. Together, the parts are
 * the whole transcript. If none of the words is found, the result is empty.
 */
export function findTimedWords(
  text: string,
  timed: readonly TimedWord[],
  seconds: number,
): RecordingWord[] {
  const found: RecordingWord[] = []
  let offset = 0
  let time = 0
  const addGap = (to: number, end: number) => {
    if (to > offset) found.push({ text: text.slice(offset, to), start: time, end, type: 'spacing' })
  }
  for (const { word, start, end } of timed) {
    const trimmed = word.trim()
    const from = trimmed === '' ? -1 : text.indexOf(trimmed, offset)
    if (from < 0) continue
    addGap(from, start)
    found.push({ text: trimmed, start, end })
    offset = from + trimmed.length
    time = end
  }
  if (found.length > 0) addGap(text.length, seconds)
  return found
}

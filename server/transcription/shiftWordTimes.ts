import type { RecordingWord } from '@fendles/core/recordings/transcriptWord'

/** Converts the times of words in a part of a recording to times in the whole recording. */
export function shiftWordTimes(
  words: readonly RecordingWord[],
  startSeconds: number,
): RecordingWord[] {
  return words.map((word) => ({
    ...word,
    start: startSeconds + word.start,
    end: startSeconds + word.end,
  }))
}

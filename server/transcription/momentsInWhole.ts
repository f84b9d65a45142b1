import type { RecordingWord } from '@fendles/core/recordings/transcriptWord'

/** The words of a part of what was said, with their moments in all of it. */
export function momentsInWhole(
  words: readonly RecordingWord[],
  startSeconds: number,
): RecordingWord[] {
  return words.map((word) => ({
    ...word,
    start: startSeconds + word.start,
    end: startSeconds + word.end,
  }))
}

import { UNSPACED_SCRIPTS } from '@fendles/core/values/unspacedScripts'

/** Matches a word, or a single character in scripts without spaces. */
const WORD = new RegExp(
  `[${UNSPACED_SCRIPTS}]|(?:(?![${UNSPACED_SCRIPTS}])[\\p{L}\\p{M}\\p{N}])+`,
  'gu',
)

/** How many words in a row may differ between the transcript and the note. */
const MAX_CHANGED_WORDS = 8
/** Fewer matching words may be a coincidence. */
const MIN_COMMON_WORDS = 3

type Word = { text: string; end: number; beginsParagraph: boolean }

/**
 * How many characters at the start of the transcript are already in the note. During recording, live words are added
 * to the note as a separate paragraph, until the connection is lost or the app closes. The person may have corrected
 * them since, and the transcript of the whole recording differs slightly from the live one.
 */
export function lengthHeardLive(transcript: string, note: string): number {
  const spoken = wordsOf(transcript)
  const written = wordsOf(note)
  const lengths = written.map(({ beginsParagraph }, index) =>
    beginsParagraph ? countWordsInNote(spoken, written, index) : 0,
  )
  const count = lengths.reduce((most, length) => Math.max(most, length), 0)
  return spoken[count - 1]?.end ?? 0
}

/** How many words at the beginning of the transcript are in the note from `start` on, including corrected ones. */
function countWordsInNote(
  spoken: readonly Word[],
  written: readonly Word[],
  start: number,
): number {
  let common = 0
  let heard = 0
  let writtenIndex = start
  let spokenIndex = 0
  while (spokenIndex < spoken.length && writtenIndex < written.length) {
    const step = stepToCommon(spoken, written, { spokenIndex, writtenIndex })
    if (!step) break
    spokenIndex += step.spoken + 1
    writtenIndex += step.written + 1
    common++
    heard = spokenIndex
  }
  const isAll = common === spoken.length
  return (common >= MIN_COMMON_WORDS && 2 * common > heard) || isAll ? heard : 0
}

/** How many words to skip in each text to reach the next word that both contain. Null if there is none nearby. */
function stepToCommon(
  spoken: readonly Word[],
  written: readonly Word[],
  { spokenIndex, writtenIndex }: { spokenIndex: number; writtenIndex: number },
): { spoken: number; written: number } | null {
  const isSame = (bySpoken: number, byWritten: number) =>
    spoken[spokenIndex + bySpoken]?.text === written[writtenIndex + byWritten]?.text
  if (isSame(0, 0)) return { spoken: 0, written: 0 }
  for (let distance = 1; distance <= 2 * MAX_CHANGED_WORDS; distance++) {
    for (let bySpoken = 0; bySpoken <= distance; bySpoken++) {
      const byWritten = distance - bySpoken
      if (bySpoken > MAX_CHANGED_WORDS || byWritten > MAX_CHANGED_WORDS) continue
      if (!spoken[spokenIndex + bySpoken] || !isSame(bySpoken, byWritten)) continue
      // A single matching word inside a paragraph may be a coincidence.
      const isLast = written[writtenIndex + byWritten + 1]?.beginsParagraph ?? true
      if (isLast || isSame(bySpoken + 1, byWritten + 1)) {
        return { spoken: bySpoken, written: byWritten }
      }
    }
  }
  return null
}

function wordsOf(text: string): Word[] {
  let last = 0
  return [...text.matchAll(WORD)].map(({ 0: word, index }) => {
    const beginsParagraph = last === 0 || text.slice(last, index).includes('\n')
    last = index + word.length
    return { text: word.toLowerCase(), end: last, beginsParagraph }
  })
}

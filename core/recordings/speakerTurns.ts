import type { RecordingWord } from './transcriptWord'

/** The words from index `start` to `end - 1`. `speaker` is null if only one person speaks. */
type SpeakerTurn = { speaker: string | null; start: number; end: number }

/** A voice with fewer words and less time than this is probably a passer-by or a recognition error. */
const MIN_WORDS = 8
const MIN_SECONDS = 3

/** The turns cover all words without gaps. Empty if nobody speaks. */
export function speakerTurns(words: readonly RecordingWord[]): SpeakerTurn[] {
  if (!words.some(isSpoken)) return []
  const speakers = speakersOf(words)
  if (speakers.size < 2) return [{ speaker: null, start: 0, end: words.length }]

  const turns: SpeakerTurn[] = []
  for (const [index, word] of words.entries()) {
    const speaker = word.speaker ?? null
    if (!isSpoken(word) || speaker === null || !speakers.has(speaker)) continue
    const last = turns.at(-1)
    if (last?.speaker === speaker) continue
    if (last) last.end = index
    turns.push({ speaker, start: last ? index : 0, end: words.length })
  }
  return turns
}

function speakersOf(words: readonly RecordingWord[]): Set<string> {
  const totals = new Map<string, { words: number; seconds: number }>()
  for (const word of words) {
    if (!word.speaker || !isSpoken(word)) continue
    const before = totals.get(word.speaker) ?? { words: 0, seconds: 0 }
    const seconds = before.seconds + Math.max(0, word.end - word.start)
    totals.set(word.speaker, { words: before.words + 1, seconds })
  }
  const counted = [...totals].filter(
    ([, { words: count, seconds }]) => count >= MIN_WORDS || seconds >= MIN_SECONDS,
  )
  return new Set(counted.map(([speaker]) => speaker))
}

function isSpoken({ type, text }: RecordingWord): boolean {
  return type !== 'spacing' && type !== 'audio_event' && text.trim() !== ''
}

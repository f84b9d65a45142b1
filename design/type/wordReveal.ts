/** Milliseconds. */
const DEFAULT_WORD_INTERVAL_MS = 25
const DEFAULT_MAX_TOTAL_MS = 1500

export type RevealOptions = { wordIntervalMs?: number; maxTotalMs?: number }

/** The part of the text that shows after this much of its reveal, whole words at a time. */
export function revealedPrefix(text: string, elapsedMs: number, options?: RevealOptions): string {
  const ends = wordBoundaries(text)
  const interval = wordIntervalFor(text, options)
  if (ends.length === 0 || interval <= 0) return text
  const words = Math.floor(Math.max(0, elapsedMs) / interval)
  if (words >= ends.length) return text
  return text.slice(0, words === 0 ? 0 : ends[words - 1])
}

export function revealDurationMs(text: string, options?: RevealOptions): number {
  const words = wordCount(text)
  return words === 0 ? 0 : words * wordIntervalFor(text, options)
}

/** A long text shows its words faster, so that it never takes longer than `maxTotalMs`. */
function wordIntervalFor(text: string, options: RevealOptions = {}): number {
  const { wordIntervalMs = DEFAULT_WORD_INTERVAL_MS, maxTotalMs = DEFAULT_MAX_TOTAL_MS } = options
  const words = wordCount(text)
  return words === 0 ? wordIntervalMs : Math.min(wordIntervalMs, maxTotalMs / words)
}

function wordCount(text: string): number {
  return wordBoundaries(text).length
}

/** Where each word ends, with the white space after it. */
function wordBoundaries(text: string): number[] {
  return Array.from(text.matchAll(/\S+\s*/g), ({ 0: word, index }) => index + word.length)
}

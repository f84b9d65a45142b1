const DEFAULT_WORD_INTERVAL_MS = 25
const MAX_TOTAL_MS = 1500

export type RevealOptions = { wordIntervalMs?: number; maxTotalMs?: number }

/** The beginning of `text` that is visible after `elapsedMs`. Always ends with a complete word. */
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

/** Long texts appear faster, so that they never take longer than `maxTotalMs`. */
function wordIntervalFor(text: string, options: RevealOptions = {}): number {
  const { wordIntervalMs = DEFAULT_WORD_INTERVAL_MS, maxTotalMs = MAX_TOTAL_MS } = options
  const words = wordCount(text)
  return words === 0 ? wordIntervalMs : Math.min(wordIntervalMs, maxTotalMs / words)
}

function wordCount(text: string): number {
  return wordBoundaries(text).length
}

/** The offset after each word and its following white space. */
function wordBoundaries(text: string): number[] {
  return Array.from(text.matchAll(/\S+\s*/g), ({ 0: word, index }) => index + word.length)
}

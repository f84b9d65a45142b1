/** The end is excluded. */
export type PhraseRange = { start: number; end: number }

export function overlaps(a: PhraseRange, b: PhraseRange): boolean {
  return a.start < b.end && b.start < a.end
}

/** Everywhere that `text` contains `words`. */
export function rangesOf(text: string, words: string): PhraseRange[] {
  if (words === '') return []
  const ranges: PhraseRange[] = []
  for (let start = text.indexOf(words); start !== -1; start = text.indexOf(words, start + 1)) {
    ranges.push({ start, end: start + words.length })
  }
  return ranges
}

/** Joins ranges with only white space between them, so that "Friday" and "at 8" are highlighted as one. */
export function mergeRanges(text: string, ranges: readonly PhraseRange[]): PhraseRange[] {
  const merged: PhraseRange[] = []
  for (const { start, end } of ranges.toSorted((a, b) => a.start - b.start)) {
    const last = merged.at(-1)
    if (last && text.slice(last.end, start).trim() === '') last.end = Math.max(last.end, end)
    else merged.push({ start, end })
  }
  return merged
}

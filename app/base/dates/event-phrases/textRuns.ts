/** The end is excluded. */
export type PhraseRange = { start: number; end: number }

export function overlaps(a: PhraseRange, b: PhraseRange): boolean {
  return a.start < b.end && b.start < a.end
}

export function mergeRuns(text: string, runs: readonly PhraseRange[]): PhraseRange[] {
  const merged: PhraseRange[] = []
  for (const run of [...runs].sort((a, b) => a.start - b.start)) {
    const last = merged.at(-1)
    if (last && text.slice(last.end, run.start).trim() === '') {
      last.end = Math.max(last.end, run.end)
    } else merged.push({ ...run })
  }
  return merged
}

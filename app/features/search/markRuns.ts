import type { MatchRange } from '@fendles/core/search/evidence'

type Run = { start: number; text: string; isMarked: boolean }

/** Splits a text into highlighted and normal parts. */
export function markRuns(text: string, ranges: readonly MatchRange[]): Run[] {
  const runs: Run[] = []
  let at = 0
  const add = (end: number, isMarked: boolean) => {
    if (end > at) runs.push({ start: at, text: text.slice(at, end), isMarked })
    at = Math.max(at, end)
  }
  for (const { start, end } of ranges) {
    add(start, false)
    add(end, true)
  }
  add(text.length, false)
  return runs
}

import type { MatchRange } from '@fendles/core/search/evidence'

type Run = { start: number; text: string; isMarked: boolean }

export function markRuns(text: string, ranges: readonly MatchRange[]): Run[] {
  const runs: Run[] = []
  let offset = 0
  const add = (end: number, isMarked: boolean) => {
    if (end > offset) runs.push({ start: offset, text: text.slice(offset, end), isMarked })
    offset = Math.max(offset, end)
  }
  for (const { start, end } of ranges) {
    add(start, false)
    add(end, true)
  }
  add(text.length, false)
  return runs
}

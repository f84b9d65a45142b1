import { matchesIn } from '@fendles/core/search/evidence'
import { searchTerms } from '@fendles/core/search/searchTerms'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'

/** Finds the line with the most matches. The range goes from its first match to its last. */
export function foundRange(content: string, query: string): CharRange | null {
  const terms = searchTerms(query)
  let best: CharRange | null = null
  let bestCount = 0
  let lineStart = 0
  for (const line of content.split('\n')) {
    const matches = matchesIn(line, terms)
    const [first] = matches
    const last = matches.at(-1)
    if (first && last && matches.length > bestCount) {
      bestCount = matches.length
      best = { start: lineStart + first.start, end: lineStart + last.end }
    }
    lineStart += line.length + 1
  }
  return best
}

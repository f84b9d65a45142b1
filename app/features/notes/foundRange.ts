import { matchesIn } from '@fendles/core/search/evidence'
import { searchTerms } from '@fendles/core/search/searchTerms'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'

type NoteText = { title: string | null; content: string }

/**
 * Finds the line with the most matches. The range goes from its first match to its last. Null if the title has as many,
 * because the person has probably searched for the note by its name.
 */
export function foundRange({ title, content }: NoteText, query: string): CharRange | null {
  const terms = searchTerms(query)
  let best: CharRange | null = null
  let bestCount = matchesIn(title ?? '', terms).length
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

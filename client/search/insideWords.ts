import { Sql } from '@fendles/core/schema/sql'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import type { LibraryReader } from '../database/port'
import { KNOWN_WORDS_SQL } from './knownWords'

/** For longer queries, going through all words of the library for each term would take too long. */
const MAX_TERMS = 3
/** Shorter terms are inside too many words. */
const MIN_TERM_LENGTH = 3
/** How many words are searched for each term. The most common ones come first. */
const MAX_WORDS = 30

/**
 * Terms that also find longer words, such as "Kartoffelsalat" for "salat", and words written apart or together, such as
 * "Wi-Fi" for "wifi". Null if the query can't be extended.
 */
export async function insideWords(
  db: LibraryReader,
  query: SearchTerms,
): Promise<SearchTerms | null> {
  const { terms, inside } = query
  if (inside.length > 0 || terms.length > MAX_TERMS) return null
  const words = await Promise.all(terms.map((term) => wordsLike(db, term)))
  const anyOf = terms.map((term, index) =>
    [`"${term}"*`, ...(words[index] ?? []).map((word) => `"${word}"`)].join(' OR '),
  )
  return {
    match: anyOf.map((expression) => `(${expression})`).join(' AND '),
    phrase: null,
    inside,
    terms: [...terms, ...words.flat()],
  }
}

async function wordsLike(db: LibraryReader, term: string): Promise<string[]> {
  if (term.length < MIN_TERM_LENGTH) return []
  if (term.includes(' ')) return [term.replaceAll(' ', '')]
  const longer = await db.getAll<{ term: string }>(
    // Leaves out words that could be parts of ids, because the addresses of files and notes are indexed as well.
    Sql`SELECT term FROM (${KNOWN_WORDS_SQL})
    WHERE instr(term, ?) > 0 AND term GLOB '*[^0-9a-f]*'
    GROUP BY term ORDER BY sum(doc) DESC LIMIT ${MAX_WORDS}`,
    [term],
  )
  // The index also splits words that are partly bold, such as "**K**ings".
  const apart = Array.from(
    { length: term.length - 1 },
    (_, index) => `${term.slice(0, index + 1)} ${term.slice(index + 1)}`,
  )
  return [...longer.map((word) => word.term), ...apart]
}

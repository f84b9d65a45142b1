import { Sql } from '@fendles/core/schema/sql'
import { containsAllTerms } from '@fendles/core/search/evidence'
import { withGreekAccents, withWideLetters } from '@fendles/core/search/foldLetters'
import {
  indexExpression,
  readSearchTerms,
  type SearchTerms,
} from '@fendles/core/search/searchTerms'
import { hasUnspacedScript } from '@fendles/core/values/unspacedScripts'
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
  const together = terms.join('')
  if (terms.length > 1 && (await isKnown(db, together))) return readSearchTerms(together)
  const words = await Promise.all(terms.map((term) => wordsLike(db, term)))
  return {
    match: withAlternatives(
      terms.map((term) => `"${term}"*`),
      words,
    ),
    phrase: null,
    inside,
    terms: [...terms, ...words.flat()],
  }
}

/**
 * If the library has no more texts without spaces than this, such as a few names of restaurants, they aren't searched,
 * because that would slow down every search.
 */
const MAX_IGNORED_TEXTS = 20
/** How many other forms are searched for each term. SQLite needs a fraction of a second for more. */
const MAX_WORD_FORMS = 500

/**
 * Adds the other forms in which the index contains the terms. For the index, Japanese text without spaces is one long
 * word, so this finds "iPhone" in "今日はiPhoneを買った". It also finds "ἄνθρωπος" for "ανθρωπος", and "כֶּלֶב" for
 * "כלב". Null if there are none.
 */
export async function withOtherForms(
  db: LibraryReader,
  query: SearchTerms,
): Promise<SearchTerms | null> {
  const terms = query.terms.filter((term) => !hasUnspacedScript(term))
  if (terms.length === 0) return null
  const [hasTexts, hasAncientGreek] = await Promise.all([
    hasWords(db, UNSPACED_WORDS, MAX_IGNORED_TEXTS),
    hasWords(db, ANCIENT_GREEK_WORDS),
  ])
  const forms = await Promise.all(
    terms.map(async (term) => [
      ...(hasAncientGreek ? await ancientGreekWords(db, term) : []),
      ...(await wordsWithVowelMarks(db, term)),
      ...(hasTexts && terms.length <= MAX_TERMS ? await unspacedTextsWith(db, term) : []),
    ]),
  )
  if (forms.every(({ length }) => length === 0)) return null
  return { ...query, match: withAlternatives(terms.map(indexExpression), forms) }
}

async function ancientGreekWords(db: LibraryReader, term: string): Promise<string[]> {
  const pattern = withGreekAccents(term)
  return pattern === term ? [] : wordsWith('ἀ-ῼ', db, pattern)
}

/** In Hebrew and Arabic, where the index keeps these marks. */
async function wordsWithVowelMarks(db: LibraryReader, term: string): Promise<string[]> {
  if (!/[\p{Script=Hebrew}\p{Script=Arabic}]/u.test(term)) return []
  const words = await wordsWith('\u0591-\u05c7\u064b-\u065f\u0670', db, [...term].join('*'))
  return words.filter((word) => containsAllTerms(word, [term]))
}

/** The words of the index that begin with the pattern and contain at least one of the letters. */
async function wordsWith(letters: string, db: LibraryReader, pattern: string): Promise<string[]> {
  const found = await db.getAll<{ term: string }>(
    Sql`SELECT DISTINCT term FROM (${KNOWN_WORDS_SQL})
    WHERE term GLOB ? AND term GLOB ? LIMIT ${MAX_WORD_FORMS}`,
    [`${pattern}*`, `*[${letters}]*`],
  )
  return found.map((word) => word.term)
}

async function isKnown(db: LibraryReader, word: string): Promise<boolean> {
  const found = await db.getAll(Sql`SELECT 1 FROM (${KNOWN_WORDS_SQL}) WHERE term GLOB ? LIMIT 1`, [
    `${word}*`,
  ])
  return found.length > 0
}

/** Requires each of the expressions, or one of the words found for it. */
function withAlternatives(expressions: readonly string[], words: readonly string[][]): string {
  const anyOf = expressions.map((expression, index) =>
    [expression, ...(words[index] ?? []).map((word) => `"${word}"`)].join(' OR '),
  )
  return anyOf.map((alternatives) => `(${alternatives})`).join(' AND ')
}

type WordRange = { from: string; before: string }

/** Scripts without spaces, from Thai to Chinese, are between these two letters. */
const UNSPACED_WORDS: WordRange = { from: 'ก', before: '가' }
/** Every text in ancient Greek has words that begin with an accent. */
const ANCIENT_GREEK_WORDS: WordRange = { from: 'ἀ', before: '\u2000' }

/** Fast, because the index is sorted, so SQLite doesn't go through all of its words. */
async function hasWords(
  db: LibraryReader,
  { from, before }: WordRange,
  ignored = 0,
): Promise<boolean> {
  const found = await db.getAll(
    Sql`SELECT 1 FROM (${KNOWN_WORDS_SQL}) WHERE term >= ? AND term < ? LIMIT 1 OFFSET ?`,
    [from, before, ignored],
  )
  return found.length > 0
}

async function unspacedTextsWith(db: LibraryReader, term: string): Promise<string[]> {
  // Single letters are inside too many texts, so they only count at the end, as in "学习C++".
  const rest = term.length === 1 ? '' : '*'
  const found = await db.getAll<{ term: string }>(
    Sql`SELECT term FROM (${KNOWN_WORDS_SQL})
    WHERE (term GLOB ? OR term GLOB ?) AND term GLOB '*[ก-鿿]*'
    LIMIT ${MAX_WORD_FORMS}`,
    [`*${term}${rest}`, `*${withWideLetters(term)}${rest}`],
  )
  return found.map((word) => word.term).filter((text) => containsAllTerms(text, [term]))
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

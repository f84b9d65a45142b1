import { collapseWhitespace } from '../ids/textFolding'
import { isUnspaced } from '../values/unspacedScripts'
import { foldLetters } from './foldLetters'

/** A word of Hindi can end with the sign of a vowel, which is no letter by itself. */
const EDGES = /^[^\p{L}\p{N}]+|[^\p{L}\p{M}\p{N}]+$/gu

/** How a typed text is looked for in notes. */
export type SearchTerms = {
  /** For the full-text index, which finds words by how they begin; null when it can't help. */
  match: string | null
  /** Texts that have to stand anywhere: the index doesn't know where words begin in Chinese. */
  inside: string[]
  /** What to mark in the found texts. */
  terms: string[]
}

export function readSearchTerms(text: string): SearchTerms {
  const terms = queryTerms(text)
  const indexed = terms.filter((word) => !isUnspaced(word))
  const symbols = terms.length === 0 ? [collapseWhitespace(text)] : []
  return {
    // In quotes, so that a word such as OR or a sign is never a command to the index.
    match: indexed.length === 0 ? null : indexed.map(inIndex).join(' AND '),
    inside: [...terms.filter(isUnspaced), ...symbols.filter(Boolean)],
    terms: searchTerms(text),
  }
}

/** Some programs write Korean letter by letter instead of in syllables, and the index keeps it so. */
function inIndex(word: string): string {
  const begins = (spelling: string) => `"${foldLetters(spelling)}"*`
  if (!/\p{Script=Hangul}/u.test(word)) return begins(word)
  return `(${begins(word.normalize('NFC'))} OR ${begins(word.normalize('NFD'))})`
}

/** Terms that are looked for without the index: slower, and words are found inside others too. */
export function withoutIndex(terms: SearchTerms, text: string): SearchTerms {
  const typed = queryTerms(text)
  return { ...terms, match: null, inside: typed.length > 0 ? typed : terms.inside }
}

/** The words of a query as `matchesIn` looks for them: without case and accents. */
export function searchTerms(text: string): string[] {
  return queryTerms(text.normalize('NFC')).map(foldLetters)
}

function queryTerms(text: string): string[] {
  const terms = text.replaceAll('"', '').split(/\s+/)
  return [...new Set(terms.map((word) => word.replace(EDGES, '')))].filter(Boolean)
}

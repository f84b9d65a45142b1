import { collapseWhitespace } from '../ids/textFolding'
import { isUnspaced } from '../values/unspacedScripts'
import { foldLetters } from './foldLetters'

/** A word of Hindi can end with the sign of a vowel, which is no letter by itself. */
const EDGES = /^[^\p{L}\p{N}]+|[^\p{L}\p{M}\p{N}]+$/gu

/** How a typed text is looked for in notes. */
export type SearchWords = {
  /** For the full-text index, which finds words by how they begin; null when it can't help. */
  match: string | null
  /** Texts that have to stand anywhere: the index doesn't know where words begin in Chinese. */
  inside: string[]
  /** What to mark in the found texts. */
  terms: string[]
}

export function readSearchWords(text: string): SearchWords {
  const words = queryWords(text)
  const indexed = words.filter((word) => !isUnspaced(word))
  const symbols = words.length === 0 ? [collapseWhitespace(text)] : []
  return {
    // In quotes, so that a word such as OR or a sign is never a command to the index.
    match: indexed.length === 0 ? null : indexed.map((word) => `"${foldLetters(word)}"*`).join(' '),
    inside: [...words.filter(isUnspaced), ...symbols.filter(Boolean)],
    terms: searchTerms(text),
  }
}

/** The same without the index: slower, and words are found inside others too. */
export function withoutIndex(words: SearchWords, text: string): SearchWords {
  const typed = queryWords(text)
  return { ...words, match: null, inside: typed.length > 0 ? typed : words.inside }
}

/** The words of a query as `matchesIn` looks for them: without case and accents. */
export function searchTerms(text: string): string[] {
  return queryWords(text.normalize('NFC')).map(foldLetters)
}

function queryWords(text: string): string[] {
  const words = text.replaceAll('"', '').split(/\s+/)
  return [...new Set(words.map((word) => word.replace(EDGES, '')))].filter(Boolean)
}

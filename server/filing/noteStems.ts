import { foldCase } from '@fendles/core/ids/textFolding'
import { foldLetters } from '@fendles/core/search/foldLetters'
import { cutText } from '@fendles/core/values/cutText'
import { STOP_WORDS } from './stopWords'

/** What a note is about stands at its beginning, and the longest ones hold whole books. */
const READ_LENGTH = 6000
const MAX_STEMS = 200
/** In other scripts one letter can be a word. */
const LONE_LETTER = /^[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}\p{Script=Hiragana}]?$/u
/** In "lease.pdf" and "summer_plans", which else are one word. */
const SIGN_BETWEEN_WORDS = /(?<=\p{L}{2})[._](?=\p{L}{2})/gu
const ADDRESS = /\b(?:(?:https?|fendles):\/\/|www\.)\S+/giu
// Divides Chinese, Japanese and Thai too, which have no spaces.
const segmenter = new Intl.Segmenter('en', { granularity: 'word' })

const STOP_STEMS = new Set([...STOP_WORDS].map(stemOf))

/** All that a note says. */
export function textOfNote({ title, content }: { title: string | null; content: string }): string {
  return `${title ?? ''}\n${content}`
}

/** The telling words of a text, each once and without its ending: "Plums" and "plum" are one. */
export function stemsOf(text: string): string[] {
  const stems = new Set<string>()
  for (const { word, stem } of stemmedWords(cutText(text, READ_LENGTH))) {
    if (isNumber(word) || LONE_LETTER.test(word) || STOP_WORDS.has(word) || STOP_STEMS.has(stem))
      continue
    stems.add(stem)
    if (stems.size === MAX_STEMS) break
  }
  return [...stems]
}

export function isNumber(word: string): boolean {
  return !/\p{L}/u.test(word)
}

/** All words and numbers of a text, also those that say little. */
export function* stemmedWords(text: string): Generator<{ word: string; stem: string; at: number }> {
  const words = foldCase(text)
    .replace(ADDRESS, (address) => ' '.repeat(address.length))
    .replace(SIGN_BETWEEN_WORDS, ' ')
  for (const { segment, isWordLike, index } of segmenter.segment(words)) {
    if (!isWordLike || !/[\p{L}\p{N}]/u.test(segment)) continue
    // Of "Lisa's" and "l'été" the name and the noun, of "isn't" a word that says nothing.
    const word = segment.replace(/^.{0,2}['’]|n?['’].*/gu, '')
    yield { word, stem: stemOf(foldLetters(word)), at: index + segment.indexOf(word) }
  }
}

/** Cuts English endings, which are many, and the "s" that many languages have. */
function stemOf(word: string): string {
  if (word.length < 4 || /[^a-z]/.test(word)) return word
  return word
    .replace(/ies$/, 'y')
    .replace(/(?<=ch|sh|x|ss|o)es$/, '')
    .replace(/(?<=[^su])s$/, '')
    .replace(/(?<=[a-z]{3})(?:ing|ed)$/, '')
    .replace(/(?<=[a-z]{3})e$/, '')
    .replace(/([^aeiouls])\1$/, '$1')
}

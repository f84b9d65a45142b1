import { cutText } from '@fendles/core/values/cutText'
import { stemsOf } from '../filing/noteStems'

/** What a note is about stands at its beginning, and the longest ones hold whole books. */
const READ_LENGTH = 6000
const HEADING = /^#+ .*$/gm
const CAPITALISED = /(?<![\p{L}\p{M}\p{N}])\p{Lu}[\p{L}\p{M}-]*\p{Ll}[\p{L}\p{M}-]*/gu
const LOWER_CASE = /(?<![\p{L}\p{M}\p{N}])\p{Ll}[\p{L}\p{M}]+/gu
/** Behind these a capital letter begins no sentence. */
const INSIDE_SENTENCE = /[\p{Ll}\p{N},;] $/u
/** Of a title these say what sort of note it is, not what it is about. */
const SORTS_OF_NOTES = new Set(
  stemsOf(`agenda call draft idea info journal link list log meeting memo note overview plan
    question recipe reminder summary task template things thoughts tip todo update`),
)
const ADDRESS = /\b(?:https?:\/\/|www\.)\S+/giu

/** The words that may say what a note is about, by their stems. */
type Subjects = Map<string, { word: string; isSure: boolean }>

/**
 * The words of a title and the names in a text. Two notes that share other words, even rare ones,
 * seldom have anything to do with each other: "cushions on the floor" and "sorted on the floor".
 */
export function subjectsOf({ title, content }: { title: string; content: string }): Subjects {
  const subjects: Subjects = new Map()
  const text = cutText(content, READ_LENGTH).replace(ADDRESS, ' ').replace(HEADING, '')
  const common = new Set(stemsOf((text.match(LOWER_CASE) ?? []).join(' ')))
  for (const { 0: word, index } of text.matchAll(CAPITALISED)) {
    const [stem] = stemsOf(word)
    if (stem === undefined || common.has(stem)) continue
    const isSure = INSIDE_SENTENCE.test(text.slice(Math.max(0, index - 2), index))
    if (isSure || !subjects.has(stem)) subjects.set(stem, { word, isSure })
  }
  for (const [word] of title.matchAll(/[\p{L}\p{M}\p{N}'’-]+/gu)) {
    const bareWord = word.replace(/['’].*$/u, '')
    for (const stem of stemsOf(word)) {
      if (SORTS_OF_NOTES.has(stem)) continue
      // A title begins with a capital letter too, which makes no name of "Apple cake".
      const shown = common.has(stem) ? bareWord.toLowerCase() : bareWord
      subjects.set(stem, { word: shown, isSure: true })
    }
  }
  return subjects
}

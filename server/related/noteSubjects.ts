import { cutText } from '@fendles/core/values/cutText'
import { stemsOf } from '../filing/noteStems'

/** The beginning usually says what a note is about, and some notes contain whole books. */
const MAX_READ_LENGTH = 6000
const HEADING = /^#+ .*$/gm
const CAPITALISED = /(?<![\p{L}\p{M}\p{N}])\p{Lu}[\p{L}\p{M}-]*\p{Ll}[\p{L}\p{M}-]*/gu
const LOWER_CASE = /(?<![\p{L}\p{M}\p{N}])\p{Ll}[\p{L}\p{M}]+/gu
/** After these characters, a capital letter doesn't start a sentence. */
const INSIDE_SENTENCE = /[\p{Ll}\p{N},;] $/u
/** Words in titles that say what kind of note it is, not what it is about. */
const SORTS_OF_NOTES = new Set(
  stemsOf(`agenda call draft idea info journal link list log meeting memo note overview plan
    question recipe reminder summary task template things thoughts tip todo update`),
)
const ADDRESS = /\b(?:https?:\/\/|www\.)\S+/giu

/** Words that may say what a note is about, by stem. */
type Subjects = Map<string, { word: string; isSure: boolean }>

/**
 * Finds the words of the title and the names in the text. Other words that two notes share, such as "floor", rarely
 * mean that the notes are related.
 */
export function subjectsOf({ title, content }: { title: string; content: string }): Subjects {
  const subjects: Subjects = new Map()
  const text = cutText(content, MAX_READ_LENGTH).replace(ADDRESS, ' ').replace(HEADING, '')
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
      // In lower case if the text uses the word in lower case, because "Apple" in the title "Apple cake" isn't a name.
      const caseCorrected = common.has(stem) ? bareWord.toLowerCase() : bareWord
      subjects.set(stem, { word: caseCorrected, isSure: true })
    }
  }
  return subjects
}

import { type DateHighlight, extractDateHighlights } from './dateHighlights'

// Brackets without a target match too: skipping them whole keeps the search from starting anew
// at each bracket of a text that is full of them.
const BRACKETS = /!?\[(?:[^\]\\]|\\[\s\S])*(?:\](?<target>\((?:[^\s()]|\([^\s()]*\))*\))?|\\?$)/g
const LOWER_CASE_WEEKDAY = /\b(?:mon|tue|wed|thu|fri|sat|sun)\b/g
const BARE_CLOCK_TIME = /^\d{1,2}:\d{2}(?::\d{2})?$/

/** The date phrases that a person would want lit in what they typed. */
export function detectDateSpans(text: string, now = new Date(), zone?: string): DateHighlight[] {
  const highlights = usableDateHighlights(extractDateHighlights(text, now, zone)).filter(
    (highlight) => !BARE_CLOCK_TIME.test(highlight.text.trim()) && !holdsPlainWord(text, highlight),
  )
  if (highlights.length === 0) return []
  const links = [...text.matchAll(BRACKETS)].filter(({ groups }) => groups?.target)
  return highlights.filter(
    ({ start, end }) =>
      !links.some((link) => start < link.index + link[0].length && end > link.index),
  )
}

export function usableDateHighlights(highlights: DateHighlight[]): DateHighlight[] {
  return highlights.filter(({ text, date }) => text.trim() !== '' && !Number.isNaN(date.getTime()))
}

/** "sat" and "sun" are words too; "Sat" and "sat." are days. */
function holdsPlainWord(text: string, { start, text: phrase }: DateHighlight): boolean {
  return [...phrase.matchAll(LOWER_CASE_WEEKDAY)].some(
    (word) => text[start + word.index + word[0].length] !== '.',
  )
}

import { withoutShared, wordsIn } from './likeness'
import { boxIn } from './mergeLead'
import { withoutEndBlanks } from './noteLines'

/** A word, value or marker, with the white space before it. */
export type Word = { lead: string; text: string }

/**
 * One or more lines, cut into words. `opening` is the start of the first line, such as a list marker. The start of
 * every other line is in the `lead` of its first word.
 */
export type CutLine = { opening: string; words: Word[] }

const OPENING = /^\s*(?:(?:[-*+]|\ue000+[.)]|#{1,6}|>|\[[ xX]\])(?:\s+|$))*/

const UNSPACED = ['Thai', 'Lao', 'Khmer', 'Myanmar', 'Hiragana', 'Katakana']
/** Finding word boundaries in these scripts would need a dictionary, so a run of letters counts as one word. */
const RUNS = UNSPACED.map((script) => `[\\p{Script=${script}}\\p{M}\\u30fc]+`)
const LETTER = `(?![\\p{Script=Han}${UNSPACED.map((script) => `\\p{Script=${script}}`).join('')}])[\\p{L}\\p{N}]`
const LETTERS = `(?:${LETTER})(?:${LETTER}|[\\p{M}\\u200c\\u200d])*`
/**
 * Times, phone numbers, email addresses and dates such as 12.3.2026 count as one word. Merging parts of two dates would
 * give a third one.
 */
const VALUE = `${LETTERS}(?:(?:[.:/@'’&?%#_-]|[,=](?=\\p{N})|(?<=\\p{N}) (?=\\p{N}))${LETTERS})*`
const JOINED = '[\\p{M}\\p{Emoji_Modifier}\\u200c\\u200d]'
const CHARACTER = `[^](?:${JOINED}*\\u200d\\p{Extended_Pictographic})*${JOINED}*`
const MARKS = '([*_~=+`])\\2*'
const WORD = [
  'https?://[^\\s<>()[\\]]*[\\p{L}\\p{N}/]',
  VALUE,
  ...RUNS,
  '\\]\\([^()\\s]*\\)',
  MARKS,
  '\\\\[!-/:-@[-`{-~]',
  '\\p{Regional_Indicator}{2}',
  CHARACTER,
].join('|')
const WORDS = new RegExp(`((?:\\s|&#(?:32|9);)*)(?:${WORD})`, 'gu')

export function cutWords(text: string): CutLine {
  const opening = openingOf(text)
  const words: Word[] = []
  let lead = ''
  for (const [line] of text.slice(opening.length).matchAll(/[\r\n]+|[^\r\n]+/g)) {
    const isBreak = /^[\r\n]/.test(line)
    const lineOpening = isBreak || lead === '' ? '' : openingOf(line)
    const typed = isBreak ? '' : withoutEndBlanks(line.slice(lineOpening.length))
    lead += lineOpening
    for (const { 0: word, 1: blank = '' } of typed.matchAll(WORDS)) {
      words.push({ lead: lead + blank, text: word.slice(blank.length) })
      lead = ''
    }
    lead += line.slice(lineOpening.length + typed.length)
  }
  return { opening, words }
}

function openingOf(line: string): string {
  return OPENING.exec(line)?.[0] ?? ''
}

/** Whether the text has a meaning of its own, unlike punctuation and formatting markers. */
export function isWorded({ text }: Word): boolean {
  return /[\p{L}\p{N}\p{So}]/u.test(text) && !isLinkEnd(text)
}

export function isMark({ text }: Word): boolean {
  return isFormat(text) || isLinkEnd(text)
}

function isFormat(text: string): boolean {
  return /^(?:([*_~=+`])\1*|\[)$/.test(text)
}

function isLinkEnd(text: string): boolean {
  return text.startsWith('](')
}

/**
 * Markers that can't be nested. In "==one ==two", the second "==" follows a space, so it can't end
 * the highlight, and it can't begin another one inside it either.
 */
const NEVER_NESTED = /^(?:==|\+\+|`+)$/

/** Markers nested more deeply than this count as unmatched. */
const MAX_OPEN_FORMATS = 20

/** Counts formatting markers that have no partner in the same line or overlap others. */
export function looseMarks(words: readonly Word[]): number {
  let open: string[] = []
  let loose = 0
  let isEmpty = false
  for (const word of words) {
    if (/[\r\n]/.test(word.lead)) loose += open.splice(0).length
    if (!isMark(word)) {
      isEmpty = false
      continue
    }
    const openedAt =
      word.text === '[' ? -1 : open.lastIndexOf(isLinkEnd(word.text) ? '[' : word.text)
    const isInCode = openedAt < open.length - 1 && open.at(-1)?.startsWith('`')
    if (isInCode || (openedAt >= 0 && NEVER_NESTED.test(word.text) && word.lead !== '')) {
      loose++
    } else if (openedAt >= 0) {
      loose += open.splice(openedAt).length - 1 + Number(isEmpty)
      // Links can't contain links, so any "[" that is still open before this link is plain text.
      if (isLinkEnd(word.text)) open = open.map((mark) => (mark === '[' ? '' : mark))
    } else if (open.length < MAX_OPEN_FORMATS) {
      open.push(word.text)
      isEmpty = true
    } else {
      loose++
    }
  }
  return loose + open.length
}

/** Whether a line contains nothing new. Words, links and empty checkboxes count; ticks and formatting don't. */
export function addsNothing(line: string, before: string): boolean {
  if (line === before) return true
  const contentOf = (text: string) => {
    const { opening, words } = cutWords(text)
    const texts = words.map((word) => word.text).filter((text) => !isFormat(text))
    return boxIn(opening) === '[ ]' ? ['[ ]', ...texts] : texts
  }
  return withoutShared(contentOf(line), contentOf(before)).length === 0
}

/** Whether a line shares no word with its earlier version, so that it counts as a new line. */
export function isNew(line: string, before: string): boolean {
  const words = wordsIn(line)
  return words.length > 0 && withoutShared(words, wordsIn(before)).length === words.length
}

import { DATE_NAME, dateNamed, MONTH_NAMES, NOUN, TOMORROW, WEEKDAY_NAMES } from './datePatterns'
import type { PhraseRange } from './phraseRanges'

/** A typed line with the names of days spelled as the patterns expect them, and the way back to the typed text. */
type CorrectedLine = {
  text: string
  /** The range in the typed line for one in `text`. */
  typedRange(range: PhraseRange): PhraseRange
}

const NAMES = [
  'monday tuesday wednesday thursday friday saturday sunday',
  'january february april june july august september october november december',
  'tomorrow tomoro tonight weekday weekend every thurs',
].flatMap((names) => names.split(' '))
const WORD = /[a-z]+/gi
const DAY_WORD = `(?:${WEEKDAY_NAMES}|${MONTH_NAMES}|${TOMORROW})`
/** Where a space is missing, as in "24june" and "tues@3". */
const GLUED = new RegExp(
  `(?<=\\b\\d\\d?)(?=${DAY_WORD}\\b)|(?<=\\b${DAY_WORD})(?=@?\\d\\d?(?:th|st|nd|rd|[ap]m|[:.]\\d\\d)?\\b)`,
  'gi',
)

/** Dictated dates: "January eleventh", "Monday the eleventh", but not "Monday first thing". */
const DATE_IN_WORDS = new RegExp(
  `(?<=\\b(?:${MONTH_NAMES}) (?:the )?)${DATE_NAME}\\b` +
    `|(?<=\\b${WEEKDAY_NAMES},? (?:the )?|(?:^|\\bon )the )${DATE_NAME}\\b(?! ${NOUN})` +
    `|(?<!ty[ -])\\b${DATE_NAME}(?= (?:of )?(?:${MONTH_NAMES})\\b| of (?:every|each) month\\b)`,
  'gi',
)

/** "Dentits tuesdya 3pm" is on Tuesday. Without the day, it would be today. */
export function correctLine(typed: string): CorrectedLine {
  const edits = [...typed.matchAll(WORD)].flatMap(({ 0: word, index: start }) => {
    const name = nameMeantBy(word.toLowerCase())
    return name ? [{ start, end: start + word.length, text: name }] : []
  })
  const gaps = [...typed.matchAll(GLUED)].map(({ index }) => ({
    start: index,
    end: index,
    text: ' ',
  }))
  const dates = [...typed.matchAll(DATE_IN_WORDS)].map(({ 0: name, index: start }) => ({
    start,
    end: start + name.length,
    text: `${dateNamed(name)}th`,
  }))
  return withEdits(
    typed,
    [...edits, ...gaps, ...dates].sort((a, b) => a.start - b.start),
  )
}

type Edit = PhraseRange & { text: string }

function withEdits(typed: string, edits: readonly Edit[]): CorrectedLine {
  let text = ''
  let copied = 0
  /** For each character of `text`, its offset in the typed line. Those of a corrected word share its first one. */
  const offsets: number[] = []
  const copy = (end: number) => {
    for (; copied < end; copied += 1) {
      text += typed.charAt(copied)
      offsets.push(copied)
    }
  }
  for (const edit of edits) {
    copy(edit.start)
    text += edit.text
    offsets.push(...Array.from(edit.text, () => edit.start))
    copied = edit.end
  }
  copy(typed.length)
  offsets.push(typed.length)
  const typedStart = (offset: number) => offsets[offset] ?? typed.length
  return {
    text,
    typedRange: ({ start, end }) => {
      const lastEdit = edits.find((edit) => edit.text !== ' ' && edit.start === typedStart(end - 1))
      return { start: typedStart(start), end: lastEdit ? lastEdit.end : typedStart(end) }
    },
  }
}

function nameMeantBy(word: string): string | undefined {
  if (word.length < 4 || NAMES.includes(word.replace(/s$/, ''))) return
  const names = NAMES.filter((name) => isTypoOf(word, name))
  // "Thusday" is more like Thursday than like Tuesday. A missing letter is likelier than a wrong one: "tursday".
  const mistakes = (name: string) =>
    editDistance(word, name) + (name.length === word.length ? 0.5 : 0)
  return names.sort((a, b) => mistakes(a) - mistakes(b))[0]
}

const LONG_NAME = 8
const KEYS = ['qwertyuiop', 'asdfghjkl', 'zxcvbnm']

/**
 * Whether two letters were swapped, or one is missing or too many. Long names may have two mistakes, and in names of six
 * letters or more, a finger may have hit the next key.
 */
function isTypoOf(word: string, name: string): boolean {
  if (word[0] !== name[0] || Math.abs(word.length - name.length) > 2) return false
  const distance = editDistance(word, name)
  // "Wendsdy" has three mistakes.
  if (name.length >= LONG_NAME) return distance <= name.length - 6
  if (distance !== 1) return false
  if (word.length === name.length) {
    return isSameLetters(word, name) || (name.length > 5 && hasNextKey(word, name))
  }
  // "Marc" and "Frida" are people.
  const isCutOff = name.length > 5 && name.startsWith(word) && word !== 'frida'
  return isCutOff || (word.length > 4 && word.at(-1) === name.at(-1))
}

/** Whether the only letter that differs is next to the right one on the keyboard. */
function hasNextKey(word: string, name: string): boolean {
  const at = [...name].findIndex((letter, n) => letter !== word[n])
  const typed = keyPlace(word.charAt(at))
  const meant = keyPlace(name.charAt(at))
  return Math.hypot(typed.x - meant.x, typed.y - meant.y) < 1.2
}

function keyPlace(letter: string): { x: number; y: number } {
  const y = KEYS.findIndex((row) => row.includes(letter))
  // Each row is half a key further to the right.
  return { x: (KEYS[y]?.indexOf(letter) ?? 0) + y / 2, y }
}

function isSameLetters(a: string, b: string): boolean {
  return [...a].sort().join('') === [...b].sort().join('')
}

/** The number of letters to add, remove, replace or swap with the next one. */
function editDistance(a: string, b: string): number {
  const rows = [Array.from({ length: b.length + 1 }, (_, n) => n)]
  for (let i = 1; i <= a.length; i += 1) {
    const row = [i]
    for (let j = 1; j <= b.length; j += 1) {
      const cost = a[i - 1] === b[j - 1] ? 0 : 1
      const isSwap = i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1]
      row[j] = Math.min(
        cell(rows, i - 1, j) + 1,
        (row[j - 1] ?? 0) + 1,
        cell(rows, i - 1, j - 1) + cost,
        isSwap ? cell(rows, i - 2, j - 2) + 1 : Number.POSITIVE_INFINITY,
      )
    }
    rows.push(row)
  }
  return cell(rows, a.length, b.length)
}

function cell(rows: readonly (readonly number[])[], i: number, j: number): number {
  return rows[i]?.[j] ?? 0
}

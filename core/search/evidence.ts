import { collapseWhitespace } from '../ids/textFolding'
import { plainText } from '../note-text/plainText'
import { cellsOfRow } from '../note-text/reading/tableRows'
import { beginsWithSign, signsIn, TYPED_NUMBER, TYPED_QUOTE_MARKER } from '../note-text/typedStarts'
import { at } from '../values/at'
import { cutText } from '../values/cutText'
import { hasUnspacedScript, UNSPACED_SCRIPTS } from '../values/unspacedScripts'
import { splitAmount } from './amounts'
import { foldedOffsets, foldLetters, keepsOffsets } from './foldLetters'

/** A range of UTF-16 units. The end is exclusive. */
export type MatchRange = { start: number; end: number }

export type Evidence = { snippet: string; highlights: MatchRange[] }

const SNIPPET_LENGTH = 140
/** How many characters are visible on two lines on the narrowest phones. */
const VISIBLE_LENGTH = 80
/** How many characters to show before the first match. */
const LEAD_IN = 28
/** In a very long text, only the beginning is searched. That is usually enough to find one line to show. */
const MAX_SEARCHED_LENGTH = 500_000

/** In "今日はiPhoneを買った", "iPhone" is a word although letters surround it. */
const WORD_LETTER = new RegExp(`(?![${UNSPACED_SCRIPTS}])[\\p{L}\\p{M}\\p{N}]`, 'u')
const REST_OF_WORD = new RegExp(`(?:${WORD_LETTER.source})*`, 'uy')
const TABLE_ROW = /^\s*\|.*\|\s*$/

type Find = (line: string) => MatchRange[]

/**
 * The line with the most matches, shortened around them. Null if there is no match. Skips a line
 * that repeats the title (`without`), unless the first match in the title is cut off.
 */
export function evidenceIn(text: string, find: Find, { without = '' } = {}): Evidence | null {
  let best: (Evidence & { line: string }) | null = null
  const searched = cutText(text, MAX_SEARCHED_LENGTH)
  // The minus of a line such as "- 5 °C" isn't a list marker, so it stays.
  const signs = new Set(signsIn(searched))
  let end = -1
  for (const line of searched.split('\n')) {
    const start = end + 1
    end = start + line.length
    const count = best?.highlights.length ?? 0
    // Removing the markup is slow, so lines that can't beat the best one are skipped before that.
    if (find(line).length <= count) continue
    const words = signs.has(start) ? shownWords(line) : wordsOfLine(line)
    const found = find(words)
    const highlights = isShownAsTitle(words, without, found) ? [] : found
    if (highlights.length > count) best = { snippet: words, highlights, line }
  }
  return best && withFirstCell(cutAround(best, find), { line: best.line, find })
}

/** The first cell says what a table row is about: "Mar 6 …pp. 178–198 PS5". */
function withFirstCell(evidence: Evidence, { line, find }: { line: string; find: Find }): Evidence {
  if (!evidence.snippet.startsWith('…') || !TABLE_ROW.test(line)) return evidence
  const name = shownWords(cellsOfRow(line).cells[0] ?? '')
  if (name === '' || name.length > LEAD_IN) return evidence
  const snippet = `${name} ${evidence.snippet}`
  return { snippet, highlights: find(snippet) }
}

/** Whether the title already shows the line's matches. A long line is cut off in the title and ends with "…" there. */
function isShownAsTitle(line: string, title: string, found: readonly MatchRange[]): boolean {
  if (!isFirstMatchVisible(found)) return false
  if (line === title) return true
  const beginning = title.replace(/…$/, '')
  const isCutOff = beginning !== title && line.startsWith(beginning)
  return isCutOff && found.every(({ end }) => end <= beginning.length)
}

/** One match for each term, in text order and without overlaps. */
export function matchesIn(text: string, terms: readonly string[]): MatchRange[] {
  const folded = foldLetters(text)
  // In a transcript, the words often occur separately before they occur together.
  const phrase = terms.length > 1 ? Math.max(0, phraseAt(folded, terms)) : 0
  const found = terms.flatMap(
    (term) =>
      findTerm(folded, term, phrase) ??
      // The text may contain accents as separate characters.
      findTerm(folded, term.normalize('NFD')) ??
      [],
  )
  return (keepsOffsets(text, folded) ? found : unfolded(text, found))
    .sort((a, b) => a.start - b.start || b.end - a.end)
    .filter(({ start }, index, all) => start >= (all[index - 1]?.end ?? 0))
}

/** Where the terms are next to each other, with any punctuation between them. -1 if they aren't. */
export function phraseAt(folded: string, terms: readonly string[]): number {
  return folded.search(beginningOfWord(terms.join(' +')))
}

/** How many words begin with the term. */
export function countTerm(folded: string, term: string): number {
  return folded.split(beginningOfWord(term)).length - 1
}

const beginningOfWord = (pattern: string) => new RegExp(`(?<!${WORD_LETTER.source})${pattern}`, 'u')

/** Converts ranges of the folded text to ranges of the original, which can be shorter: "ß" is folded to "ss". */
function unfolded(text: string, ranges: readonly MatchRange[]): MatchRange[] {
  const offsets = foldedOffsets(text)
  return ranges.map(({ start, end }) => ({ start: at(offsets, start), end: at(offsets, end) }))
}

/** Whether every term is at the beginning of some word, or anywhere if it is in a script without spaces. */
export function containsAllTerms(text: string, terms: readonly string[]): boolean {
  return foldedContainsTerms(foldForSearch(text), terms)
}

/** Prepares a text that is searched several times. */
export function foldForSearch(text: string): string {
  return foldLetters(text.normalize('NFC'))
}

export function foldedContainsTerms(folded: string, terms: readonly string[]): boolean {
  return terms.every((term) => findTerm(folded, term) !== null)
}

function findTerm(folded: string, term: string, from = 0): MatchRange | null {
  const found = findWord(folded, term, from)
  const amount = found ? null : splitAmount(term)
  if (amount === null) return found
  const split = findWord(folded, amount, from)
  // "1 green apple" doesn't contain "1g".
  return split && split.end - split.start === amount.length ? split : null
}

/** Finds the term as a whole word, or else the first word that begins with it. */
function findWord(folded: string, term: string, from: number): MatchRange | null {
  const beginsAnywhere = hasUnspacedScript(term)
  const beginsWithLetter = /^\p{L}/u.test(term)
  let longerWord: MatchRange | null = null
  for (
    let start = folded.indexOf(term, from);
    start !== -1;
    start = folded.indexOf(term, start + 1)
  ) {
    const end = start + term.length
    if (beginsAnywhere) return { start, end }
    const before = start > 0 ? letterBefore(folded, start) : ''
    // In "500mg", "mg" is a word.
    const isUnit = beginsWithLetter && /\p{N}/u.test(before)
    if (WORD_LETTER.test(before) && !isUnit) continue
    REST_OF_WORD.lastIndex = end
    const rest = REST_OF_WORD.exec(folded)?.[0] ?? ''
    if (rest === '') return { start, end }
    longerWord ??= { start, end: end + rest.length }
  }
  return longerWord
}

function letterBefore(text: string, offset: number): string {
  const isPair = /[\udc00-\udfff]/.test(text.charAt(offset - 1))
  return text.slice(isPair ? offset - 2 : offset - 1, offset)
}

export function wordsOfLine(line: string): string {
  return shownWords(withoutBlockMarkers(line))
}

const shownWords = (text: string) => collapseWhitespace(plainText(text))

function withoutBlockMarkers(line: string): string {
  if (TABLE_ROW.test(line)) return cellsOfRow(line).cells.join(' ')
  if (TYPED_QUOTE_MARKER.test(line)) return line
  const words = line.replace(/^[\s>]+/, '')
  const marker = /^(?:#{1,6} |(?:[-*+]|\d+[.)]) (\[[ xX]\] )?)/.exec(words)
  const isPartOfText = (TYPED_NUMBER.test(words) || beginsWithSign(words)) && !marker?.[1]
  return marker && !isPartOfText ? words.slice(marker[0].length) : words
}

function isFirstMatchVisible([first]: readonly MatchRange[]): boolean {
  return !first || first.end <= VISIBLE_LENGTH
}

function cutAround(evidence: Evidence, find: Find): Evidence {
  const { snippet: text, highlights } = evidence
  const first = highlights[0] ?? { start: 0, end: 0 }
  const isBeginningShown = isFirstMatchVisible(highlights)
  if (isBeginningShown && text.length <= SNIPPET_LENGTH) return evidence
  const earliest = isBeginningShown ? 0 : Math.max(0, first.start - LEAD_IN)
  const space = text.indexOf(' ', earliest)
  const isCut = earliest > 0
  // Prefers to start at a word boundary.
  const start = isCut && space !== -1 && space < first.start - 1 ? space + 1 : earliest
  // Doesn't start in the middle of an emoji.
  const rest = text.slice(start).replace(/^[\udc00-\udfff]/, '')
  const excerpt = cutText(rest, SNIPPET_LENGTH)
  const goesOn = excerpt.length < rest.length
  const lastSpace = excerpt.lastIndexOf(' ')
  const words = goesOn && lastSpace > first.end - start ? excerpt.slice(0, lastSpace) : excerpt
  const snippet = `${isCut ? '…' : ''}${words}${goesOn ? '…' : ''}`
  return { snippet, highlights: find(snippet) }
}

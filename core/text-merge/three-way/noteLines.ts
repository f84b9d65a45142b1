import { at } from '../../values/at'
import { spend, type WorkBudget } from '../diff/workBudget'

export type NoteLine = {
  /** All white space between the previous line and this one, such as blank lines. */
  lead: string
  /** The line without trailing white space. */
  written: string
  /** Like `written`, but with a placeholder for the number of a list item: the "3" of "3. Milk". */
  text: string
  /** Identifies the line even after it was ticked or indented. */
  key: string
}

/** `tail` is the white space after the last line. */
export type SplitNote = { lines: NoteLine[]; tail: string }

/** Replaces numbers that only count list items, so that a renumbered item doesn't look like a changed one. */
const NUMBER_PLACEHOLDER = '\ue000'
/** For an item that continues the numbers above, although there is other text between them, such as a photo. */
const CONTINUED_NUMBER = NUMBER_PLACEHOLDER.repeat(2)
const NUMBER = new RegExp(`^(\\s*)(\\d{1,9}|${NUMBER_PLACEHOLDER}+)(?=[.)](?:\\s|$))`)
const TICKED = /^((?:[-*+]|[\d\ue000]+[.)])\s+)\[[xX]\]/
/** How stored text encodes white space at the end of a line. */
const BLANK_REFERENCES = ['&#32;', '&#9;']

/** `before` is an earlier version, which helps to recognize list numbers. */
export function splitLines(text: string, budget: WorkBudget, before?: SplitNote): SplitNote {
  const lines: NoteLine[] = []
  let textEnd = 0
  spend(budget, text.length / 8)
  for (const { 0: line, index } of text.matchAll(/[^\r\n]+/g)) {
    spend(budget, 12)
    const written = withoutEndBlanks(line)
    if (written === '') continue
    lines.push({ lead: text.slice(textEnd, index), written, text: written, key: '' })
    textEnd = index + written.length
  }
  replaceNumbers(lines, countedLines(before))
  for (const line of lines) {
    const text = line.text.trimStart().replace(CONTINUED_NUMBER, NUMBER_PLACEHOLDER)
    line.key = text.replace(TICKED, '$1[ ]')
  }
  return { lines, tail: text.slice(textEnd) }
}

/** Numbers that don't count list items, such as dates, stay as written. */
function replaceNumbers(lines: readonly NoteLine[], counted: ReadonlySet<string>): void {
  const written = lines.map((line) => line.written)
  for (const { list, above } of numberedLists(written)) {
    const items = list.map((index) => at(lines, index))
    const numbers = list.map((index) => numberIn(written[index]))
    // The numbers of a list from the earlier version can have gaps where items were deleted.
    const isKnownList =
      items.some(({ written }) => counted.has(written)) &&
      numbers.every((number) => number <= counted.size)
    if (!isKnownList && !numbers.every((number, index) => number === index + 1)) continue
    for (const item of items) item.text = item.written.replace(NUMBER, `$1${NUMBER_PLACEHOLDER}`)
    const [first] = items
    if (first && numberIn(first.written) > numberIn(written[above])) {
      first.text = first.written.replace(NUMBER, `$1${CONTINUED_NUMBER}`)
    }
  }
}

function countedLines(note: SplitNote | undefined): ReadonlySet<string> {
  const counted = note?.lines.filter(({ text, written }) => text !== written) ?? []
  return new Set(counted.map(({ written }) => written))
}

export function withoutEndBlanks(line: string): string {
  let rest = line.trimEnd()
  for (;;) {
    const blank = BLANK_REFERENCES.find((reference) => rest.endsWith(reference))
    if (!blank) return rest
    rest = rest.slice(0, -blank.length).trimEnd()
  }
}

/** Whether the line is in a list or quote. */
export function isItem(text: string): boolean {
  return /^\s*(?:[-*+]|[\d\ue000]+[.)]|>)(?:\s|$)/.test(text)
}

export function isEmptyItem(text: string): boolean {
  return /^\s*(?:[-*+]|[\d\ue000]+[.)])(?:\s+\[[ xX]\])?$/.test(text)
}

export function isOneBreak(lead = ''): boolean {
  return /^(?:\r\n|\r|\n)$/.test(lead)
}

/**
 * Replaces the placeholders with list numbers. Numbers out of order, such as dates, aren't counted:
 * below "2. Fish" and "24. December", the next item gets the number 3.
 */
export function fillNumbers(text: string): string {
  if (!text.includes(NUMBER_PLACEHOLDER)) return text
  const lines = text.split(/(?<=[\r\n])(?=[^\r\n])/)
  for (const { list, above } of numberedLists(lines)) {
    let next = 1
    for (const index of list) {
      const line = at(lines, index)
      const number = NUMBER.exec(line)?.[2] ?? ''
      if (number === CONTINUED_NUMBER && index === list[0]) next = (numberIn(lines[above]) || 0) + 1
      const isCounted = number.startsWith(NUMBER_PLACEHOLDER)
      if (isCounted) lines[index] = line.replace(NUMBER, `$1${next}`)
      if (isCounted || Number(number) === next) next++
    }
  }
  return lines.join('')
}

function numberIn(line = ''): number {
  return Number(NUMBER.exec(line)?.[2])
}

/** The indices of a list's items. `above` is the last item before the text that separates two lists, or -1. */
type NumberedList = { list: number[]; above: number }

function numberedLists(lines: readonly string[]): NumberedList[] {
  const lists: NumberedList[] = []
  const open: { indent: number; list: number[]; isEnded: boolean }[] = []
  lines.forEach((line, index) => {
    const indent = line.search(/\S/)
    if (indent < 0) return
    while ((open.at(-1)?.indent ?? -1) > indent) open.pop()
    const last = open.at(-1)?.indent === indent ? open.at(-1) : undefined
    if (!NUMBER.test(line)) {
      if (last) last.isEnded = true
    } else if (last && !last.isEnded) last.list.push(index)
    else {
      if (last) open.pop()
      const list = [index]
      lists.push({ list, above: last?.list.at(-1) ?? -1 })
      open.push({ indent, list, isEnded: false })
    }
  })
  return lists
}

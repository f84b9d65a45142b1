import { spend, type WorkBudget } from '../diff/workBudget'

/** A line, and all that stands between it and the words of the line before: breaks, blank lines. */
export type NoteLine = {
  lead: string
  /** Without the blanks at its end. The number of a counted list item is left open. */
  text: string
  /** What tells the line again: it stays as it is when the line is only ticked or indented. */
  key: string
}

export type CutNote = { lines: NoteLine[]; tail: string }

/** Stands for a number that follows from the items above, so that no merge has to settle it. */
const OPEN_NUMBER = '\ue000'
const NUMBER = new RegExp(`^(\\s*)(\\d{1,9}|${OPEN_NUMBER})(?=[.)](?:\\s|$))`)
const TICKED = /^((?:[-*+]|[\d\ue000]+[.)])\s+)\[[xX]\]/
/** How stored text writes the blanks at a line's end. */
const BLANK_REFERENCES = ['&#32;', '&#9;']

export function cutLines(text: string, budget: WorkBudget): CutNote {
  const lines: NoteLine[] = []
  const numbers = new ListNumbers()
  let wordsEnd = 0
  spend(budget, text.length / 8)
  for (const { 0: line, index } of text.matchAll(/[^\r\n]+/g)) {
    spend(budget, 12)
    const words = withoutEndBlanks(line)
    if (words === '') continue
    const number = NUMBER.exec(words)
    const isCounted = numbers.follows(words, number)
    const open = isCounted ? words.replace(NUMBER, `$1${OPEN_NUMBER}`) : words
    const key = open.trimStart().replace(TICKED, '$1[ ]')
    lines.push({ lead: text.slice(wordsEnd, index), text: open, key })
    wordsEnd = index + words.length
  }
  return { lines, tail: text.slice(wordsEnd) }
}

export function withoutEndBlanks(line: string): string {
  let words = line.trimEnd()
  for (;;) {
    const blank = BLANK_REFERENCES.find((reference) => words.endsWith(reference))
    if (!blank) return words
    words = words.slice(0, -blank.length).trimEnd()
  }
}

/** A list item that nobody has written in yet, or from which all words were deleted. */
export function isEmptyItem(text: string): boolean {
  return /^\s*(?:[-*+]|[\d\ue000]+[.)])(?:\s+\[[ xX]\])?$/.test(text)
}

/** Writes the numbers that were left open, counting on from the items above. */
export function fillNumbers(text: string): string {
  if (!text.includes(OPEN_NUMBER)) return text
  const numbers = new ListNumbers()
  return text.replace(/[^\r\n]+/g, (line) => {
    const number = NUMBER.exec(line)
    if (number?.[2] !== OPEN_NUMBER) {
      numbers.follows(line, number)
      return line
    }
    return line.replace(NUMBER, `$1${numbers.next(line)}`)
  })
}

/** The last number at each indent, as long as its list goes on. */
class ListNumbers {
  private readonly open: { indent: number; last: number }[] = []

  /** Whether the number of a line is the one that the items above lead to. */
  follows(line: string, number: RegExpExecArray | null): boolean {
    const indent = line.search(/\S/)
    while ((this.open.at(-1)?.indent ?? -1) > indent) this.open.pop()
    const above = this.open.at(-1)
    if (!number) {
      if (above?.indent === indent) this.open.pop()
      return false
    }
    const last = Number(number[2])
    if (above?.indent !== indent) {
      this.open.push({ indent, last })
      return last === 1
    }
    const isNext = last === above.last + 1
    above.last = last
    return isNext
  }

  next(line: string): number {
    const indent = line.search(/\S/)
    while ((this.open.at(-1)?.indent ?? -1) > indent) this.open.pop()
    const above = this.open.at(-1)
    if (above?.indent === indent) return ++above.last
    this.open.push({ indent, last: 1 })
    return 1
  }
}

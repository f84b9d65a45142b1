import { isListMark } from '../diff/listMark'

const NUMBER = /^\d+(?=[.)]\s)/
const TICKED_BOX = /^([-*+]|1[.)])(\s+)\[[xX]\]/
const LIST_NUMBER = /^\d+[.)]$/

/** What a line is about: ticking, numbering or indenting it leaves this unchanged. */
export function itemOf(line: string): string {
  return line.trim().replace(NUMBER, '1').replace(TICKED_BOX, '$1$2[ ]')
}

export function itemTokensOf(line: string): string[] {
  return itemOf(line)
    .split(/\s+/)
    .filter((token) => token !== '')
}

/** List markers, boxes and punctuation: the tokens that stay when someone types words into a line. */
export function marksOf(itemTokens: readonly string[]): string {
  return itemTokens.filter((token) => !hasWord(token)).join('\u0001')
}

/** Whether a token says something: a word, a number or a picture, not only marks. */
export function hasWord(token: string): boolean {
  return /[\p{L}\p{N}\p{So}]/u.test(token) && !LIST_NUMBER.test(token)
}

/** Whether the token of a cut text says something, so that a tick or a list number doesn't. */
export function isWordAt(keys: readonly string[], index: number): boolean {
  return hasWord(keys[index] ?? '') && !isListMark(keys, index)
}

/** Whether `b` is `a` with words typed into it, none at all included. */
export function typedIntoTokens(a: readonly string[], b: readonly string[]): boolean {
  const typed: string[] = []
  let found = 0
  for (const token of b) {
    if (token === a[found]) found++
    else typed.push(token)
    if (typed.length > b.length - a.length) return false
  }
  return found === a.length && typed.every(hasWord)
}

export function linesIn(text: string): string[] {
  return text.split(/\r\n|\r|\n/)
}

/** How often each line stands in a text; ticks and blank lines don't count. */
export function lineCounts(text: string): Map<string, number> {
  const counts = new Map<string, number>()
  for (const line of linesIn(text)) {
    const key = itemOf(line)
    if (key !== '') counts.set(key, (counts.get(key) ?? 0) + 1)
  }
  return counts
}

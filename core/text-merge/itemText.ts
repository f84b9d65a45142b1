const TICKED_BOX = /^([-*+]|\d+[.)])(\s+)\[[xX]\]/
const LIST_NUMBER = /^\d+[.)]$/
const MOST_WORD_ANSWERS = 10_000

/** What a line is about: ticking or indenting it leaves this unchanged. */
export function itemOf(line: string): string {
  return line.trim().replace(TICKED_BOX, '$1$2[ ]')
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

const wordAnswers = new Map<string, boolean>()

/** Whether a token says something: a word, a number or a picture, not only marks. */
export function hasWord(token: string): boolean {
  const known = wordAnswers.get(token)
  if (known !== undefined) return known
  if (wordAnswers.size >= MOST_WORD_ANSWERS) wordAnswers.clear()
  const answer = /[\p{L}\p{N}\p{So}]/u.test(token) && !LIST_NUMBER.test(token)
  wordAnswers.set(token, answer)
  return answer
}

/** Whether `b` is `a` with words typed into it, none at all included. */
export function typedIntoTokens(a: readonly string[], b: readonly string[]): boolean {
  const spare = b.length - a.length
  let found = 0
  for (const [index, token] of b.entries()) {
    if (token === a[found]) found++
    else if (index - found >= spare || !hasWord(token)) return false
  }
  return found === a.length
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

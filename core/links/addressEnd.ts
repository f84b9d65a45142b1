/** Bars, quotes, dashes and the stops of East Asian scripts end an address, and so does the next one. */
const RUN = /[^\s<>|"`“”„«»‹›—、。，．！？：；｡､「」『』（）［］【】《》〈〉〔〕]*/y
const NEXT_ADDRESS = /[,;]https?:\/\//i
const OPENING = '(['
const CLOSING = ')]'
/** At the end of an address these belong to the sentence around it. */
const SENTENCE_SIGNS = "?!.,:;*_~'’…"

/** Where the address that starts there ends: before the bracket, quote or full stop after it. */
export function addressEnd(text: string, start = 0): number {
  RUN.lastIndex = start
  const [run = ''] = (RUN.exec(text)?.[0] ?? '').split(NEXT_ADDRESS, 1)
  let end = start + lengthInBrackets(run)
  while (end > start) {
    const reference = text.charAt(end - 1) === ';' ? characterReferenceBefore(text, start, end) : 0
    if (reference > 0) end -= reference
    else if (SENTENCE_SIGNS.includes(text.charAt(end - 1))) end--
    else break
  }
  return end
}

/** Encyclopedia addresses have brackets of their own; one that closes without them ends the address. */
function lengthInBrackets(run: string): number {
  const open: string[] = []
  for (let at = 0; at < run.length; at++) {
    const character = run.charAt(at)
    if (OPENING.includes(character)) open.push(character)
    else if (CLOSING.includes(character)) {
      if (open.at(-1) !== OPENING.charAt(CLOSING.indexOf(character))) return at
      open.pop()
    }
  }
  return run.length
}

/** The length of a reference such as "&amp;" that ends there. */
function characterReferenceBefore(text: string, start: number, end: number): number {
  return /&[a-z\d]+;$/i.exec(text.slice(Math.max(start, end - 10), end))?.[0].length ?? 0
}

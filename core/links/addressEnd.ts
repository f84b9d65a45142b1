/**
 * Characters that continue an address. Quotes, em dashes and East Asian punctuation end it. For brackets and `,;|`, it
 * depends on what is around them.
 */
const PLAIN_SIGNS =
  /[^\s<>"`“”„«»‹›—、。，．！？：；｡､「」『』（）［］【】《》〈〉〔〕,;|()[\]{}]*/y
const BRACKETS: Record<string, string> = { '(': ')', '[': ']', '{': '}' }
const NEXT_ADDRESS = /[,;|]https?:\/\//iy
/**
 * At the end of an address, these belong to the surrounding sentence. "_" isn't in the list, because many ids end in
 * it.
 */
const SENTENCE_SIGNS = "?!.,:;*~'’…"

/** Returns the end of the address that begins at `start`, without the bracket, quote or full stop after it. */
export function addressEnd(text: string, start = 0): number {
  let end = endOfRun(text, start)
  while (end > start) {
    const reference = text.charAt(end - 1) === ';' ? characterReferenceBefore(text, start, end) : 0
    if (reference > 0) end -= reference
    else if (SENTENCE_SIGNS.includes(text.charAt(end - 1))) end--
    else break
  }
  return end
}

/**
 * Wikipedia addresses contain brackets, so a closing bracket only ends an address if it is
 * unmatched. Doesn't read past the end of the address. Otherwise, in a long list such as
 * "https://a.com,https://b.com", each call would read the whole rest of the list.
 */
function endOfRun(text: string, start: number): number {
  const expected: string[] = []
  for (let at = start; ; at++) {
    at = endOfMatch(PLAIN_SIGNS, text, at)
    const sign = text.charAt(at)
    const closing = BRACKETS[sign]
    if (closing) expected.push(closing)
    else if (/[)\]}]/.test(sign)) {
      if (expected.pop() !== sign) return at
    } else if (!/[,;|]/.test(sign) || endOfMatch(NEXT_ADDRESS, text, at) > at) return at
  }
}

function endOfMatch(sticky: RegExp, text: string, at: number): number {
  sticky.lastIndex = at
  return sticky.test(text) ? sticky.lastIndex : at
}

function characterReferenceBefore(text: string, start: number, end: number): number {
  return /&[a-z\d]+;$/i.exec(text.slice(Math.max(start, end - 10), end))?.[0].length ?? 0
}

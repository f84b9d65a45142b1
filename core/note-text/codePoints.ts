const ASCII_PUNCTUATION = /^[!-/:-@[-`{-~]$/
const UNICODE_PUNCTUATION = /^[\p{P}\p{S}]$/u

export function firstCodePoint(text: string): string {
  const code = text.codePointAt(0)
  return code === undefined ? '' : text.slice(0, code > 0xffff ? 2 : 1)
}

export function lastCodePoint(text: string): string {
  const pair = text.slice(-2)
  return (pair.codePointAt(0) ?? 0) > 0xffff ? pair : text.slice(-1)
}

/** Asked about one code point. */
export function isWhiteSpace(codePoint: string): boolean {
  return codePoint !== '' && codePoint.trim() === ''
}

/** Asked about one code point. */
export function isPunctuation(codePoint: string): boolean {
  const code = codePoint.charCodeAt(0)
  return code < 128 ? ASCII_PUNCTUATION.test(codePoint) : UNICODE_PUNCTUATION.test(codePoint)
}

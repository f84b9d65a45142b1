import type { InlineToken } from './inlineTokens'

export function lengthOf(token: InlineToken): number {
  if (token.raw) return token.raw.length
  const { openLength = 0, closeLength = 0 } = token
  return openLength + lengthOfAll(token.tokens) + closeLength
}

export function lengthOfAll(tokens: readonly InlineToken[] = []): number {
  return tokens.reduce((length, token) => length + lengthOf(token), 0)
}

/** The length of the opening markup, for example 2 for "**bold**". */
export function openingLength(token: InlineToken): number {
  if (token.openLength !== undefined) return token.openLength
  switch (token.type) {
    case 'strong':
    case 'em':
    case 'del':
      return (token.raw.length - lengthOfAll(token.tokens)) / 2
    case 'link':
      return /^[[<]/.test(token.raw) ? 1 : 0
    default:
      return 0
  }
}

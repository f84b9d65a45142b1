import type { HighlightColor, MarkKind } from '../document'

/** The fields we use of the lexer's inline tokens, and of tokens we create for marks. */
export type InlineToken = {
  type: string
  raw: string
  text?: string
  href?: string
  title?: string | null
  tokens?: InlineToken[]
  color?: HighlightColor
  /** For marks and HTML tags, the lengths of their markers: 4 and 5 for "<em>word</em>". */
  openLength?: number
  closeLength?: number
}

type MarkToken = InlineToken & { type: MarkKind; tokens: InlineToken[]; color: HighlightColor }

export function isTextToken(token: InlineToken): boolean {
  return token.type === 'text' && !token.tokens
}

export function isMarkToken(token: InlineToken): token is MarkToken {
  return token.type === 'underline' || token.type === 'highlight'
}

export function textToken(text: string): InlineToken {
  return { type: 'text', raw: text, text }
}

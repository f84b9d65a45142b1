import { MARK_BIT } from '../document'
import { type InlineToken, isMarkToken, textToken } from '../lexing/inlineTokens'
import { lexInline } from '../lexing/lexer'
import { pairedTokens } from '../lexing/pairedTokens'
import { lengthOf, openingLength } from '../lexing/tokenLengths'

/** A token without nested tokens, and its offset in the line. */
export type LeafToken = { token: InlineToken; offset: number }

export function leafTokens(lexed: InlineToken[]): LeafToken[] {
  const leaves: LeafToken[] = []
  collect(pairedTokens(lexed), { leaves, start: 0, markBits: 0 })
  return leaves
}

export function leavesOfLine(line: string): LeafToken[] {
  try {
    return leafTokens(lexInline(line))
  } catch {
    return [{ token: textToken(line), offset: 0 }]
  }
}

type Context = { leaves: LeafToken[]; start: number; markBits: number }

/** Call `pairedTokens` on the tokens first. It finds the underlines and highlights. */
function collect(tokens: readonly InlineToken[], { leaves, start, markBits }: Context): void {
  let offset = start
  for (const token of tokens) {
    const inside = { leaves, start: offset + openingLength(token), markBits }
    const { type, raw, tokens: inner = [] } = token
    if (isMarkToken(token)) {
      collect(inner, { ...inside, markBits: markBits | MARK_BIT[token.type] })
    } else if (type === 'strong' || type === 'em' || type === 'del') {
      collect(pairedTokens(inner, markBits), inside)
    } else if (type === 'link') {
      // The text of a bare address is the address itself, which contains no formatting.
      collect(raw.startsWith('[') ? pairedTokens(inner, markBits) : inner, inside)
    } else {
      leaves.push({ token, offset })
    }
    offset += lengthOf(token)
  }
}

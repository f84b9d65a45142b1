import { MARK_BIT } from '../document'
import { type InlineToken, isMarkToken, words } from '../lexing/inlineTokens'
import { lexInline } from '../lexing/lexer'
import { pairedTokens } from '../lexing/pairedTokens'
import { lengthOf, openingLength } from '../lexing/tokenLengths'

/** A token with words of its own, and where it stands in its line. */
export type LeafToken = { token: InlineToken; offset: number }

/** The words, pictures and tags of a line as they were lexed, without the emphasis around them. */
export function leafTokens(lexed: InlineToken[]): LeafToken[] {
  const leaves: LeafToken[] = []
  collect(pairedTokens(lexed), { leaves, start: 0, markBits: 0 })
  return leaves
}

/** The words, pictures and tags of a written line. One that the lexer fails on is plain words. */
export function leavesOfLine(line: string): LeafToken[] {
  try {
    return leafTokens(lexInline(line))
  } catch {
    return [{ token: words(line), offset: 0 }]
  }
}

type Context = { leaves: LeafToken[]; start: number; markBits: number }

/** Takes tokens whose marks are paired already. */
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
      // The label of a bare address is the address itself, in which signs are no marks.
      collect(raw.startsWith('[') ? pairedTokens(inner, markBits) : inner, inside)
    } else {
      leaves.push({ token, offset })
    }
    offset += lengthOf(token)
  }
}

import { Lexer, type Token, type TokensList } from 'marked'
import { BoundedMemo } from '../../values/boundedMemo'
import type { BlockToken } from './blockTokens'
import type { InlineToken } from './inlineTokens'
import {
  meteredInlineRules,
  signAllowance,
  spendOnOpenBackticks,
  TooTangledError,
} from './meteredRules'
import { blockAllowance, NoteTokenizer, UNREAD } from './noteTokenizer'

/** Markdown with the GitHub extensions, in which every line feed of a paragraph breaks the line. */
const LEXER_OPTIONS = { gfm: true, breaks: true } as const

const MAX_NESTING = 64
/** The lexer starts anew at every one of these characters in a row. */
const LONG_RUNS = [' ', '\n', '*', '_', '~'].map((character) => character.repeat(400))

/**
 * The tokens of paragraphs lexed before: while someone types in a long note, only the paragraph
 * that changes is lexed again.
 */
export const inlineTokensMemo = new BoundedMemo<Token[]>(600_000)

/** May throw on text that the lexer can't read. */
export function lexBlocks(text: string): BlockToken[] {
  return new NoteLexer(text.length).lex(text)
}

/** May throw on text that the lexer can't read. */
export function lexInline(text: string): InlineToken[] {
  return new NoteLexer(text.length).inlineTokens(text)
}

/** The bare address that a text begins with, as the lexer cuts it, and where it leads. */
export function leadingAddress(text: string): { raw: string; href: string } | undefined {
  return new NoteLexer(text.length).tokenizer.url(text)
}

/**
 * The lexer's time can grow with the square of a text's length or with its nesting. This one gives
 * up on such a stretch and reads the rest.
 */
class NoteLexer extends Lexer {
  #blockDepth = 0
  #inlineDepth = 0
  readonly #tokenizer: NoteTokenizer

  constructor(length: number) {
    const tokenizer = new NoteTokenizer()
    super({ ...LEXER_OPTIONS, tokenizer })
    this.#tokenizer = tokenizer
    tokenizer.rules = { ...tokenizer.rules, inline: meteredInlineRules }
    // Far above what real notes take.
    signAllowance.renew(1_000_000 + 20 * length)
    blockAllowance.renew(25_000_000 + 100 * length)
  }

  override blockTokens(src: string, tokens?: Token[], lastParagraphClipped?: boolean): Token[]
  override blockTokens(src: string, tokens?: TokensList, lastParagraphClipped?: boolean): TokensList
  override blockTokens(src: string, tokens: Token[] = [], lastParagraphClipped = false): Token[] {
    if (this.#blockDepth >= MAX_NESTING) {
      tokens.push(unread(src))
      return tokens
    }
    if (this.#blockDepth > 0) blockAllowance.spend(src.length)
    this.#blockDepth++
    this.#tokenizer.lexing(src, () => super.blockTokens(src, tokens, lastParagraphClipped))
    this.#blockDepth--
    const last = tokens.at(-1)
    // The lexer takes a single space at the end of the text for a line feed.
    if (last?.raw.endsWith('\n') && !src.endsWith('\n')) {
      last.raw = last.raw.slice(0, -1) + src.slice(-1)
    }
    return tokens
  }

  override inlineTokens(src: string, tokens: Token[] = []): Token[] {
    if (this.#inlineDepth > 0) return this.#nestedInlineTokens(src, tokens)
    for (const token of this.#wholeInlineTokens(src)) tokens.push(token)
    return tokens
  }

  #wholeInlineTokens(src: string): Token[] {
    // A link tag that nothing closes would switch off the links of every later paragraph.
    this.state.inLink = false
    // A bracket may refer to a link that the note defines elsewhere.
    const standsAlone = !this.#hasDefinitions() || !src.includes('[')
    const known = standsAlone ? inlineTokensMemo.get(src) : undefined
    if (known) return known
    if (LONG_RUNS.some((run) => src.includes(run))) return [unread(src)]
    try {
      spendOnOpenBackticks(src)
      const tokens = this.#nestedInlineTokens(src, [])
      if (standsAlone) inlineTokensMemo.set(src, tokens)
      return tokens
    } catch (error) {
      if (!(error instanceof TooTangledError)) throw error
      return [unread(src)]
    }
  }

  #hasDefinitions(): boolean {
    for (const _ in this.tokens.links) return true
    return false
  }

  #nestedInlineTokens(src: string, tokens: Token[]): Token[] {
    if (this.#inlineDepth >= MAX_NESTING) throw new TooTangledError('Nested too deeply')
    this.#inlineDepth++
    try {
      return super.inlineTokens(src, tokens)
    } finally {
      this.#inlineDepth--
    }
  }
}

function unread(text: string): Token {
  return { type: UNREAD, raw: text, text }
}

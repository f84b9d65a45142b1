import { Hooks, Lexer, type Token, type TokensList } from 'marked'
import { BoundedMemo } from '../../values/boundedMemo'
import type { BlockToken } from './blockTokens'
import { maskFormulas } from './formulas'
import type { InlineToken } from './inlineTokens'
import {
  markerAllowance,
  meteredInlineRules,
  spendOnOpenBackticks,
  TooTangledError,
} from './meteredRules'
import { blockAllowance, NoteTokenizer, UNREAD } from './noteTokenizer'

/** GitHub-flavoured Markdown in which every line break in a paragraph counts. */
const LEXER_OPTIONS = {
  gfm: true,
  breaks: true,
  hooks: Object.assign(new Hooks(), { emStrongMask: maskFormulas }),
} as const

const MAX_NESTING = 64
/**
 * Texts that contain one of these runs aren't lexed. It would take too long, because the lexer
 * reads the rest of a run again from each of its characters.
 */
const LONG_RUNS = [' ', '\n', '*', '_', '~'].map((character) => character.repeat(400))

/** While somebody types in a long note, the formatting of unchanged paragraphs usually comes from here. */
export const inlineTokensMemo = new BoundedMemo<Token[]>(600_000)

/** Throws if the lexer can't handle the text. */
export function lexBlocks(text: string): BlockToken[] {
  return new NoteLexer(text.length).lex(text)
}

/** Text that would take too long to lex becomes a single token of type `UNREAD`. */
export function lexInline(text: string): InlineToken[] {
  return new NoteLexer(text.length).inlineTokens(text)
}

export function leadingAddress(text: string): { raw: string; href: string } | undefined {
  return new NoteLexer(text.length).tokenizer.url(text)
}

/**
 * For some texts, the lexer needs quadratic time or nests too deeply. This subclass skips such passages and lexes the
 * rest, or throws if it can't.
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
    // Far more than real notes need.
    markerAllowance.renew(1_000_000 + 20 * length)
    blockAllowance.renew(25_000_000 + 100 * length)
  }

  override blockTokens(src: string, tokens?: Token[], lastParagraphClipped?: boolean): Token[]
  override blockTokens(src: string, tokens?: TokensList, lastParagraphClipped?: boolean): TokensList
  override blockTokens(src: string, tokens: Token[] = [], lastParagraphClipped = false): Token[] {
    if (this.#blockDepth >= MAX_NESTING) {
      tokens.push(unread(src))
      return tokens
    }
    const isNested = this.#blockDepth > 0
    if (isNested) blockAllowance.spend(src.length)
    this.#blockDepth++
    this.#tokenizer.lexing(src, { isNested }, () =>
      super.blockTokens(src, tokens, lastParagraphClipped),
    )
    this.#blockDepth--
    const last = tokens.at(-1)
    // The lexer reads a single space at the end of a text as a line break.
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
    // An unclosed link tag would disable links in all later paragraphs.
    this.state.inLink = false
    // A bracket may refer to a link that is defined elsewhere in the note.
    const standsAlone = !this.#hasDefinitions() || !src.includes('[')
    const cached = standsAlone ? inlineTokensMemo.get(src) : undefined
    if (cached) return cached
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
      return this.#tokenizer.readInline(src, () => super.inlineTokens(src, tokens))
    } finally {
      this.#inlineDepth--
    }
  }
}

function unread(text: string): Token {
  return { type: UNREAD, raw: text, text }
}

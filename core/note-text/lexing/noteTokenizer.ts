import { Tokenizer, type Tokens } from 'marked'
import { signsIn } from '../typedStarts'
import { maskFormulas } from './formulas'
import { Allowance } from './meteredRules'

/** The line below a heading, such as "===". */
const HEADING_UNDERLINE = /\n {0,3}(?:=+|-+)[ \t]*(?:\n|$)/
const LIST_ITEM = /^[ \t]*(?:[-+*]|\d{1,9}[.)])(?:[ \t]|\n|$)/
const LONG_ITEM_LINES = 3000

/** The type of tokens for text that would take too long to lex. */
export const UNREAD = 'unread'

/** Limits the work for blocks such as headings, for which the lexer reads ahead to the next blank line. */
export const blockAllowance = new Allowance()

/** Prevents the lexer from scanning the rest of the text at every line. */
export class NoteTokenizer extends Tokenizer {
  #quoteDepth = 0
  #quoteLength = 0
  #hasHeadingUnderline = true
  #hasLongItem = false
  /**
   * The offsets of signs that don't begin a list, such as the minus in "- 5 °C". Counted from the end of the text, with
   * the next one last.
   */
  #signs: number[] = []
  /** The text whose inline tokens are being read, with letters in place of its formulas. */
  #maskedText = ''

  /** Runs `lex`. Until it returns, expensive searches that can't succeed in `src` are skipped. */
  lexing(src: string, { isNested }: { isNested: boolean }, lex: () => void): void {
    // For each block in a quote, the lexer copies the rest of the quote.
    if (this.#quoteDepth > 0) blockAllowance.spend(this.#quoteLength / 4)
    const outer = { hasUnderline: this.#hasHeadingUnderline, hasLongItem: this.#hasLongItem }
    this.#hasHeadingUnderline = HEADING_UNDERLINE.test(src)
    this.#hasLongItem = src.length > LONG_ITEM_LINES && hasLongItem(src.split('\n'))
    const signs = this.#signs
    this.#signs = isNested ? [] : signsIn(src).map((at) => src.length - at)
    this.#signs.reverse()
    lex()
    this.#signs = signs
    this.#hasHeadingUnderline = outer.hasUnderline
    this.#hasLongItem = outer.hasLongItem
  }

  /** The lexer copies a list item for each of its lines, so items with thousands of lines aren't lexed. */
  override list(text: string): Tokens.List | undefined {
    while ((this.#signs.at(-1) ?? 0) > text.length) this.#signs.pop()
    const sign = this.#signs.at(-1) ?? 0
    if (sign === text.length) return undefined
    const src = text.slice(0, text.length - sign)
    if (!this.#hasLongItem || !LIST_ITEM.test(src)) return super.list(src)
    const raw = src.split(/\n[ \t]*\n/, 1)[0] ?? ''
    blockAllowance.spend(raw.length)
    if (!hasLongItem(raw.split('\n'))) return super.list(src)
    const tokens = [{ type: UNREAD, raw }]
    const item = { type: 'list_item', raw, text: raw, task: false, loose: false, tokens } as const
    return { type: 'list', raw, ordered: false, start: '', loose: false, items: [item] }
  }

  /** "[^1]: https://a.example" is a footnote, so its number isn't a link to that page. */
  override def(src: string): Tokens.Def | undefined {
    return /^ {0,3}\[\^/.test(src) ? undefined : super.def(src)
  }

  /** Runs `lex`, which reads the inline tokens of `text`. Texts can be nested, such as the words of a link. */
  readInline<Result>(text: string, lex: () => Result): Result {
    const outer = this.#maskedText
    this.#maskedText = maskFormulas(text)
    try {
      return lex()
    } finally {
      this.#maskedText = outer
    }
  }

  // Formulas are text. `inlineText` would be the natural place for this, but overriding it makes `marked` use a rule that
  // takes quadratic time.
  override escape(src: string): Tokens.Escape | undefined {
    return this.#isInFormula(src) ? undefined : super.escape(src)
  }

  override tag(src: string): Tokens.Tag | undefined {
    return this.#isInFormula(src) ? undefined : super.tag(src)
  }

  override link(src: string): Tokens.Link | Tokens.Image | undefined {
    return this.#isInFormula(src) ? undefined : super.link(src)
  }

  /** `rest` is what is left of the current text. */
  #isInFormula(rest: string): boolean {
    return this.#maskedText.at(-rest.length) !== rest[0]
  }

  override lheading(src: string): Tokens.Heading | undefined {
    if (!this.#hasHeadingUnderline) return undefined
    blockAllowance.spend(lengthToBlankLine(src))
    return super.lheading(src)
  }

  override blockquote(src: string): Tokens.Blockquote | undefined {
    if (!/^ {0,3}>/.test(src)) return undefined
    if (this.#quoteDepth === 0) this.#quoteLength = lengthToBlankLine(src)
    this.#quoteDepth++
    try {
      return super.blockquote(src)
    } finally {
      this.#quoteDepth--
    }
  }
}

function lengthToBlankLine(text: string): number {
  const near = text.slice(0, 100_000)
  const end = near.indexOf('\n\n')
  return end === -1 ? near.length : end
}

function hasLongItem(lines: readonly string[]): boolean {
  let length = 0
  return lines.some((line) => {
    length = line.trim() === '' || LIST_ITEM.test(line) ? 0 : length + 1
    return length > LONG_ITEM_LINES
  })
}

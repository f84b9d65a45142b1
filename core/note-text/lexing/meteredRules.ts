import { Lexer } from 'marked'
import { addressEnd } from '../../links/addressEnd'
import { unspacedRules } from './unspacedRules'

export class TooTangledError extends Error {
  override name = 'TooTangledError'
}

/** How much more work the lexer may do for the current text. */
export class Allowance {
  #left = Number.POSITIVE_INFINITY

  renew(work: number): void {
    this.#left = work
  }

  spend(work: number): void {
    this.#left -= work
    if (this.#left < 0) throw new TooTangledError('Lexing this text takes too long')
  }
}

/** Limits the work for markers, tags and addresses, because the lexer may search the whole text for the end of each. */
export const markerAllowance = new Allowance()

type MeasureWork = (text: string, match: RegExpExecArray | null) => number

/** A rule that counts its work, because the lexer may apply rules to the same characters again and again. */
class MeteredRule extends RegExp {
  /** The actual rule. It is a plain RegExp, because engines are slow with subclasses. */
  readonly #rule: RegExp
  readonly #workOf: MeasureWork

  constructor(rule: RegExp, workOf: MeasureWork) {
    super(rule)
    this.#rule = new RegExp(rule)
    this.#workOf = workOf
  }

  override exec(text: string): RegExpExecArray | null {
    this.#rule.lastIndex = this.lastIndex
    const match = this.#rule.exec(text)
    this.lastIndex = this.#rule.lastIndex
    markerAllowance.spend(this.#workOf(text, match))
    return match
  }
}

/** Ends a bare address correctly; the lexer itself would continue to the next space. */
class AddressRule extends RegExp {
  override exec(text: string): RegExpExecArray | null {
    markerAllowance.spend(text.length / 10)
    const address: [string] = [text.slice(0, addressEnd(text))]
    return Object.assign(address, { index: 0, input: text })
  }
}

const MIN_WORK = 10
const ofMatch: MeasureWork = (_, match) => MIN_WORK + (match?.[0].length ?? 0)
/** For an unclosed "<!" or "<?", the lexer searches the whole text for the end. */
const ofUnclosedTag: MeasureWork = (text, match) =>
  !match && /^<[?!]/.test(text) ? text.length / 10 : 0

const { breaks } = Lexer.rules.inline

export const meteredInlineRules: typeof breaks = {
  ...breaks,
  punctuation: unspacedRules.punctuation,
  emStrongRDelimAst: new MeteredRule(unspacedRules.emStrongRDelimAst, ofMatch),
  emStrongRDelimUnd: new MeteredRule(breaks.emStrongRDelimUnd, ofMatch),
  delRDelim: new MeteredRule(unspacedRules.delRDelim, ofMatch),
  _backpedal: new AddressRule(breaks._backpedal),
  tag: new MeteredRule(breaks.tag, ofUnclosedTag),
}

/** For unclosed backticks, the lexer searches the whole text for the end. */
export function spendOnOpenBackticks(text: string): void {
  if (!text.includes('`')) return
  const lengthsAfter = new Set<number>()
  for (const { 0: run, index } of [...text.matchAll(/`+/g)].reverse()) {
    const length = text[index - 1] === '\\' ? run.length - 1 : run.length
    if (!lengthsAfter.has(length)) markerAllowance.spend((text.length - index) / 10)
    lengthsAfter.add(run.length)
  }
}

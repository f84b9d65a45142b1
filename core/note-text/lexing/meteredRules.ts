import { Lexer } from 'marked'
import { addressEnd } from '../../links/addressEnd'
import { unspacedRules } from './unspacedRules'

/** Raised when a text makes the lexer look at its characters over and over. */
export class TooTangledError extends Error {
  override name = 'TooTangledError'
}

/** How much more work the lexer may do on the text at hand. */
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

/** Spent by signs, tags and addresses that the lexer tries to close. */
export const signAllowance = new Allowance()

type WorkOfRun = (text: string, match: RegExpExecArray | null) => number

/** Counts its work, as the lexer runs these rules again and again over the same characters. */
class MeteredRule extends RegExp {
  /** Runs in place of this one, as engines slow down on a class of one's own. */
  readonly #rule: RegExp
  readonly #workOf: WorkOfRun

  constructor(rule: RegExp, workOf: WorkOfRun) {
    super(rule)
    this.#rule = new RegExp(rule)
    this.#workOf = workOf
  }

  override exec(text: string): RegExpExecArray | null {
    this.#rule.lastIndex = this.lastIndex
    const match = this.#rule.exec(text)
    this.lastIndex = this.#rule.lastIndex
    signAllowance.spend(this.#workOf(text, match))
    return match
  }
}

/** Cuts a bare address where it ends, as the lexer takes all up to the next space. */
class AddressRule extends RegExp {
  override exec(text: string): RegExpExecArray | null {
    signAllowance.spend(text.length / 10)
    const address: [string] = [text.slice(0, addressEnd(text))]
    return Object.assign(address, { index: 0, input: text })
  }
}

const SHORT_RUN = 10
const ofMatch: WorkOfRun = (_, match) => SHORT_RUN + (match?.[0].length ?? 0)
/** Comments and the like are searched for their end through the whole text. */
const ofOpenTag: WorkOfRun = (text, match) => (!match && /^<[?!]/.test(text) ? text.length / 10 : 0)

const { breaks } = Lexer.rules.inline

export const meteredInlineRules: typeof breaks = {
  ...breaks,
  punctuation: unspacedRules.punctuation,
  emStrongRDelimAst: new MeteredRule(unspacedRules.emStrongRDelimAst, ofMatch),
  emStrongRDelimUnd: new MeteredRule(breaks.emStrongRDelimUnd, ofMatch),
  delRDelim: new MeteredRule(unspacedRules.delRDelim, ofMatch),
  _backpedal: new AddressRule(breaks._backpedal),
  tag: new MeteredRule(breaks.tag, ofOpenTag),
}

/** Backticks that nothing closes are searched for their end through the whole text. */
export function spendOnOpenBackticks(text: string): void {
  if (!text.includes('`')) return
  const lengthsAfter = new Set<number>()
  for (const { 0: run, index } of [...text.matchAll(/`+/g)].reverse()) {
    const length = text[index - 1] === '\\' ? run.length - 1 : run.length
    if (!lengthsAfter.has(length)) signAllowance.spend((text.length - index) / 10)
    lengthsAfter.add(run.length)
  }
}

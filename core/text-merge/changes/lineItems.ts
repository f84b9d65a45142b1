import { at } from '../at'
import { listUnder } from '../listUnder'
import { itemOf, itemTokensOf, linesIn, typedIntoTokens } from './itemText'
import { addedUp, type WordCounts, wordCountsOf } from './wordCounts'

/** The lines of a text as items, each read once. */
export class LineItems {
  readonly lines: readonly string[]
  private readonly knownTokens: string[][] = []
  private readonly knownWords: WordCounts[] = []
  private starts: number[] | undefined
  private holders: Map<string, number[]> | undefined

  constructor(private readonly text: string) {
    this.lines = linesIn(text)
  }

  /** The line that holds an offset of the text. */
  lineAt(offset: number): number {
    this.starts ??= [0, ...Array.from(this.text.matchAll(/\r\n|\r|\n/g), endOfMatch)]
    let low = 0
    let high = this.starts.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (at(this.starts, middle) <= offset) low = middle + 1
      else high = middle
    }
    return low - 1
  }

  isBlank(line: number): boolean {
    return at(this.lines, line).trim() === ''
  }

  itemOf(line: number): string {
    return itemOf(at(this.lines, line))
  }

  tokensOf(line: number): readonly string[] {
    this.knownTokens[line] ??= itemTokensOf(at(this.lines, line))
    return at(this.knownTokens, line)
  }

  wordsOf(lines: readonly number[]): WordCounts {
    return addedUp(
      lines.map((line) => {
        this.knownWords[line] ??= wordCountsOf(at(this.lines, line))
        return at(this.knownWords, line)
      }),
    )
  }

  /** The lines that can have come from a line with these tokens, with words typed into it. */
  linesGrownFrom(tokens: readonly string[]): number[] {
    if (tokens.length === 0) return []
    const candidates = this.linesHolding(this.rarestOf(tokens))
    return candidates.filter((line) => typedIntoTokens(tokens, this.tokensOf(line)))
  }

  private linesHolding(token: string): readonly number[] {
    if (!this.holders) {
      this.holders = new Map()
      for (const line of this.lines.keys()) {
        for (const held of new Set(this.tokensOf(line))) listUnder(this.holders, held, line)
      }
    }
    return this.holders.get(token) ?? []
  }

  /** The token that narrows a search for these tokens down the most. */
  rarestOf(tokens: readonly string[]): string {
    return tokens.reduce((rarest, token) =>
      this.linesHolding(token).length < this.linesHolding(rarest).length ? token : rarest,
    )
  }
}

function endOfMatch(match: RegExpExecArray): number {
  return match.index + match[0].length
}

import { at } from './at'
import { itemOf, itemTokensOf, linesIn } from './itemText'
import { type WordCounts, wordCountsOf } from './wordCounts'

/** The lines of a text as items, each read once. */
export class LineItems {
  readonly lines: readonly string[]
  private readonly knownTokens: string[][] = []
  private readonly knownWords: WordCounts[] = []
  private holders: Map<string, number[]> | undefined

  constructor(text: string) {
    this.lines = linesIn(text)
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

  wordsOfLine(line: number): WordCounts {
    this.knownWords[line] ??= wordCountsOf(at(this.lines, line))
    return at(this.knownWords, line)
  }

  linesHolding(token: string): readonly number[] {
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

/** Adds a value to the list under a key. */
export function listUnder<Key, Value>(map: Map<Key, Value[]>, key: Key, value: Value): void {
  const list = map.get(key)
  if (list) list.push(value)
  else map.set(key, [value])
}

import { at } from '../at'
import { changedLines, linesRemovedWhole } from '../changes/changedLines'
import { hasWord, typedIntoTokens } from '../changes/itemText'
import { LineItems } from '../changes/lineItems'
import { listUnder } from '../listUnder'
import type { MergeTexts } from '../mergeTexts'
import { baseLinesOf, type ChangePlace, changePlace } from './changePlace'
import { FixedLines } from './fixedLines'
import { RemovedItem, type RemovedLine } from './removedItem'

/**
 * Tells where the lines of the wanted text came from and what became of the base lines it removed.
 * Changes of the wanted text are given by their index, lines by their number.
 */
export class ItemMoves {
  readonly baseLines: LineItems
  readonly wantedLines: LineItems
  private readonly places: (ChangePlace | null)[]
  /** Worded base lines that the wanted text removed whole. */
  private readonly removed: RemovedLine[]
  private readonly removedByChange = new Map<number, number[]>()
  private readonly fixed: FixedLines
  private readonly seen = new Set<string>()
  private removedItems: Map<string, RemovedItem[]> | undefined
  private removedByToken: Map<string, RemovedLine[]> | undefined
  private writersByItem: Map<string, number[]> | undefined
  private writersByLine: Map<number, number[]> | undefined

  constructor(private readonly texts: MergeTexts) {
    const { base, theirs, wanted } = texts
    this.baseLines = new LineItems(base.text)
    this.wantedLines = new LineItems(wanted)
    this.places = theirs.map((change) => changePlace(texts, this.wantedLines, change))
    this.fixed = new FixedLines(this.baseLines, this.wantedLines, changedLines(texts, theirs))
    this.removed = theirs.flatMap((change, index) =>
      linesRemovedWhole(texts, change)
        .filter((line) => !this.baseLines.isBlank(line))
        .map((line) => ({ index, line })),
    )
    for (const { index, line } of this.removed) listUnder(this.removedByChange, index, line)
  }

  placeOf(index: number): ChangePlace | null {
    return at(this.places, index)
  }

  /** The nearest lines that surely stayed where they were. */
  fixedLinesAround({ from, to }: ChangePlace): { above: number; below: number } {
    return {
      above: this.fixed.nearestFixed(from - 1, -1),
      below: this.fixed.nearestFixed(to, 1),
    }
  }

  /** The base lines that a change removed whole. */
  linesRemovedBy(index: number): readonly number[] {
    return this.removedByChange.get(index) ?? []
  }

  typedInto(baseLine: number, wantedLine: number): boolean {
    return typedIntoTokens(this.baseLines.tokensOf(baseLine), this.wantedLines.tokensOf(wantedLine))
  }

  /** Removed items that can live on in a wanted line. Lines that both sides changed don't count. */
  removedItemsIn(wantedLine: number): RemovedItem[] {
    this.removedItems ??= this.indexRemovedItems()
    const byToken = this.removedItems
    const tokens = this.wantedLines.tokensOf(wantedLine)
    return [...new Set(tokens)]
      .flatMap((token) => byToken.get(token) ?? [])
      .filter((item) => typedIntoTokens(item.tokens, tokens))
  }

  private indexRemovedItems(): Map<string, RemovedItem[]> {
    const changedByUs = changedLines(this.texts, this.texts.ours)
    const sameItems = new Map<string, RemovedLine[]>()
    for (const entry of this.removed) {
      if (changedByUs.has(entry.line)) continue
      listUnder(sameItems, this.baseLines.tokensOf(entry.line).join(' '), entry)
    }
    const byToken = new Map<string, RemovedItem[]>()
    for (const entries of sameItems.values()) {
      const tokens = this.baseLines.tokensOf(at(entries, 0).line)
      listUnder(byToken, this.baseLines.rarestOf(tokens), new RemovedItem(tokens, entries))
    }
    return byToken
  }

  /** Changes that removed a base line which can have become this wanted line. */
  removalsBehind(wantedLine: number): number[] {
    if (!this.removedByToken) {
      this.removedByToken = new Map()
      for (const entry of this.removed) {
        const token = this.baseLines.rarestOf(this.baseLines.tokensOf(entry.line))
        listUnder(this.removedByToken, token, entry)
      }
    }
    const byToken = this.removedByToken
    const behind = [...new Set(this.wantedLines.tokensOf(wantedLine))]
      .flatMap((token) => byToken.get(token) ?? [])
      .filter(({ line }) => this.isSameItem(line, wantedLine))
    return unique(behind.map(({ index }) => index))
  }

  private isSameItem(baseLine: number, wantedLine: number): boolean {
    const tokens = this.baseLines.tokensOf(baseLine)
    if (tokens.some(hasWord)) return this.typedInto(baseLine, wantedLine)
    return tokens.join(' ') === this.wantedLines.tokensOf(wantedLine).join(' ')
  }

  /** Changes that wrote a line which can have grown from this base line. */
  changesGrownFrom(baseLine: number): number[] {
    if (!this.writersByLine) {
      this.writersByLine = new Map()
      for (const [index, place] of this.places.entries()) {
        for (const line of place?.wantedLines ?? []) listUnder(this.writersByLine, line, index)
      }
    }
    const byLine = this.writersByLine
    return unique(this.linesGrownFrom(baseLine).flatMap((line) => byLine.get(line) ?? []))
  }

  private linesGrownFrom(baseLine: number): number[] {
    return this.wantedLines.linesGrownFrom(this.baseLines.tokensOf(baseLine))
  }

  /** Whether what a change made of a base line can as well have grown from another it touches. */
  isGrownFromAnother(index: number, baseLine: number): boolean {
    const place = this.placeOf(index)
    if (!place) return false
    const first = at(place.wantedLines, 0)
    const last = at(place.wantedLines, place.wantedLines.length - 1)
    const others = baseLinesOf(place).filter((line) => line !== baseLine)
    return this.linesGrownFrom(baseLine)
      .filter((wantedLine) => first <= wantedLine && wantedLine <= last)
      .some((wantedLine) => others.some((line) => this.typedInto(line, wantedLine)))
  }

  /** Changes that wrote this base line's very item, ticked or not. */
  changesWriting(baseLine: number): number[] {
    if (!this.writersByItem) {
      this.writersByItem = new Map()
      for (const [index, place] of this.places.entries()) {
        for (const line of place?.wantedLines ?? []) {
          listUnder(this.writersByItem, this.wantedLines.itemOf(line), index)
        }
      }
    }
    return unique(this.writersByItem.get(this.baseLines.itemOf(baseLine)) ?? [])
  }

  /** True on the first call for an item: what goes with it needs to be held only once. */
  isFirstTime(kind: 'removed' | 'same' | 'typed', line: number): boolean {
    const side = kind === 'removed' ? this.wantedLines : this.baseLines
    const key = `${kind} ${side.tokensOf(line).join(' ')}`
    if (this.seen.has(key)) return false
    this.seen.add(key)
    return true
  }
}

/** In order, so that changes are held in the order they stand in. */
function unique(indices: readonly number[]): number[] {
  return [...new Set(indices)].sort((a, b) => a - b)
}

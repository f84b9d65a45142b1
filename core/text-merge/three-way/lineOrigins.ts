import { addToGroup } from '../../values/addToGroup'
import { at, intAt } from '../../values/at'
import { heaviestChain } from '../diff/anchorChains'
import { anchoredRuns, diffRunsCoarse, type Run } from '../diff/runDiff'
import { spend, type WorkBudget } from '../diff/workBudget'
import { pairsInOrder, similarLines, withoutShared, wordsIn } from './likeness'
import { isEmptyItem, type NoteLine } from './noteLines'

/** Where the lines of a changed text come from. Lines are given by their index. */
export type LineOrigins = {
  /**
   * For each line, the index of the base line it comes from, or -1. Both halves of a split line have the same origin.
   */
  originOf: Int32Array
  /** For each base line, the index of the base line it was joined to, or its own index if it wasn't joined. */
  joinedTo: Int32Array
  moved: ReadonlySet<number>
}

type Line = Pick<NoteLine, 'text' | 'key'>

/** Equal lines have the same id. */
type NumberedLines = { lines: readonly Line[]; ids: Int32Array }

/** Links each line of a changed text with the base line it comes from, beginning with the surest matches. */
export function lineOrigins(
  { lines: base, ids: baseIds }: NumberedLines,
  { lines, ids }: NumberedLines,
  budget: WorkBudget,
): LineOrigins {
  const weights = base.map(({ key }) => key.length)
  const runs = anchoredRuns(baseIds, ids, budget, weights) ?? diffRunsCoarse(baseIds, ids, budget)

  const tracer = new LineTracer(base, lines, budget)
  tracer.linkUnchanged(runs)
  tracer.linkEqual(baseIds, ids)
  tracer.linkSimilar()
  for (const run of runs) {
    tracer.linkHalves(run)
    tracer.linkInOrder(run)
    tracer.linkHalves(run)
    tracer.linkRewritten(run)
    tracer.linkBetween(run)
  }
  return tracer.origins()
}

/** Unlinked lines between two linked ones. `emptyItems` are list items without text. */
type Stretch = { baseLines: number[]; lines: number[]; emptyItems: number[] }

class LineTracer {
  private readonly originOf: Int32Array
  /** For each base line, the index of the line that continues it, or -1. */
  private readonly continuedBy: Int32Array
  private readonly joinedTo: Int32Array
  /** For each changed line, the words that haven't been found in a line of the other text yet. */
  private readonly baseWords = new Map<number, string[]>()
  private readonly words = new Map<number, string[]>()

  constructor(
    private readonly base: readonly Line[],
    private readonly lines: readonly Line[],
    private readonly budget: WorkBudget,
  ) {
    this.originOf = new Int32Array(lines.length).fill(-1)
    this.continuedBy = new Int32Array(base.length).fill(-1)
    this.joinedTo = Int32Array.from(base, (_, index) => index)
  }

  /** Links unchanged lines, and collects the words of changed ones. */
  linkUnchanged(runs: readonly Run[]): void {
    let baseLine = 0
    let line = 0
    const linkUpTo = (end: number) => {
      while (baseLine < end) this.link(baseLine++, line++)
    }
    for (const { aFrom, aTo, bFrom, bTo } of runs) {
      linkUpTo(aFrom)
      for (let i = aFrom; i < aTo; i++) this.baseWords.set(i, this.wordsOf(at(this.base, i)))
      for (let i = bFrom; i < bTo; i++) this.words.set(i, this.wordsOf(at(this.lines, i)))
      baseLine = aTo
      line = bTo
    }
    linkUpTo(this.base.length)
  }

  /** Links lines that were moved, even if they were also ticked or indented. */
  linkEqual(baseIds: Int32Array, ids: Int32Array): void {
    const waiting = new Map<number, number[]>()
    for (const [baseLine, words] of [...this.baseWords].reverse()) {
      if (words.length > 0) addToGroup(waiting, intAt(baseIds, baseLine), baseLine)
    }
    for (const line of this.words.keys()) {
      const baseLine = waiting.get(intAt(ids, line))?.pop()
      if (baseLine !== undefined) this.link(baseLine, line)
    }
  }

  /** Links lines that share most of their words, wherever they are. */
  linkSimilar(): void {
    const freeBase = [...this.baseWords].filter(([baseLine]) => this.isUnlinkedBase(baseLine))
    const free = [...this.words].filter(([line]) => this.isUnlinked(line))
    for (const [baseLine, line] of similarLines(freeBase, free, this.budget)) {
      if (this.isUnlinkedBase(baseLine) && this.isUnlinked(line)) this.link(baseLine, line)
    }
  }

  /** Links lines that share fewer words but are in the same place in both texts. */
  linkInOrder(run: Run): void {
    for (const { baseLines, lines } of this.stretchesOf(run)) {
      const pairs = pairsInOrder(
        baseLines.map((line) => this.baseWords.get(line) ?? []),
        lines.map((line) => this.words.get(line) ?? []),
        this.budget,
      )
      for (const [i, j] of pairs) this.link(at(baseLines, i), at(lines, j))
    }
  }

  /** If a line was split or joined and only one half is linked, links the other half too. */
  linkHalves({ aFrom, aTo, bFrom, bTo }: Run): void {
    const isHalf = (words: readonly string[], unmatched: readonly string[]) => {
      if (words.length === 0 || unmatched.length === 0) return false
      spend(this.budget, (words.length + unmatched.length) * 4)
      return withoutShared(words, unmatched).length * 3 <= words.length
    }
    const linkSplitHalf = (line: number, beside: number) => {
      const origin = this.originOf[beside] ?? -1
      const words = this.words.get(line) ?? []
      const unmatched = this.baseWords.get(origin) ?? []
      if (!this.isUnlinked(line) || !isHalf(words, unmatched)) return
      this.originOf[line] = origin
      this.baseWords.set(origin, withoutShared(unmatched, words))
    }
    const linkJoinedHalf = (baseLine: number, beside: number) => {
      const continuation = this.continuedBy[beside] ?? -1
      const words = this.baseWords.get(baseLine) ?? []
      const unmatched = this.words.get(continuation) ?? []
      if (!this.isUnlinkedBase(baseLine) || !isHalf(words, unmatched)) return
      this.joinedTo[baseLine] = beside
      this.continuedBy[baseLine] = continuation
      this.words.set(continuation, withoutShared(unmatched, words))
    }
    for (let line = bFrom; line < bTo; line++) linkSplitHalf(line, line - 1)
    for (let line = bTo - 1; line >= bFrom; line--) linkSplitHalf(line, line + 1)
    for (let line = aFrom; line < aTo; line++) linkJoinedHalf(line, line - 1)
    for (let line = aTo - 1; line >= aFrom; line--) linkJoinedHalf(line, line + 1)
  }

  /** Links the remaining lines in order. Surplus new lines belong to the last base line. */
  linkRewritten(run: Run): void {
    for (const { baseLines, lines, emptyItems } of this.stretchesOf(run)) {
      const last = baseLines.length - 1
      if (last < 0) continue
      for (const [i, line] of lines.entries()) this.link(at(baseLines, Math.min(i, last)), line)
      // Items whose text was deleted, but not their markers.
      const emptied = baseLines.slice(lines.length)
      for (const [i, line] of emptyItems.slice(0, emptied.length).entries()) {
        this.link(at(emptied, i), line)
      }
    }
  }

  /** Links lines between two that replaced the same base line, such as the "```" between text and code. */
  linkBetween({ bFrom, bTo }: Run): void {
    let above = bFrom
    for (let line = bFrom; line < bTo; line++) {
      if (this.isUnlinked(line)) continue
      const origin = intAt(this.originOf, line)
      if (origin === this.originOf[above]) this.originOf.fill(origin, above, line)
      above = line
    }
  }

  origins(): LineOrigins {
    const { originOf, joinedTo } = this
    const linked = Array.from(originOf.keys()).filter((line) => !this.isUnlinked(line))
    const origins = linked.map((line) => intAt(originOf, line))
    const isInOrder = origins.every((origin, i) => i === 0 || at(origins, i - 1) <= origin)
    if (isInOrder) return { originOf, joinedTo, moved: new Set() }
    // The fraction keeps the halves of a split line in order.
    const positions = linked.map((line, i) => at(origins, i) + line / originOf.length)
    const weights = linked.map((line) => at(this.lines, line).key.length + 1)
    const stayed = new Set(heaviestChain(positions, weights))
    return { originOf, joinedTo, moved: new Set(linked.filter((_, i) => !stayed.has(i))) }
  }

  private *stretchesOf({ aFrom, aTo, bFrom, bTo }: Run): Generator<Stretch> {
    let baseLine = aFrom
    let lines: number[] = []
    let emptyItems: number[] = []
    const baseLinesUpTo = (end: number) => {
      const free: number[] = []
      for (; baseLine < end; baseLine++) {
        if (this.isUnlinkedBase(baseLine) && this.baseWords.get(baseLine)?.length)
          free.push(baseLine)
      }
      return free
    }
    for (let line = bFrom; line < bTo; line++) {
      const origin = intAt(this.originOf, line)
      const { text } = at(this.lines, line)
      // A quote, such as a merge notice, never counts as a rewritten line.
      if (origin < 0 && this.words.get(line)?.length && !text.startsWith('>')) lines.push(line)
      if (origin < 0 && isEmptyItem(text)) emptyItems.push(line)
      if (origin < baseLine || origin >= aTo) continue
      yield { baseLines: baseLinesUpTo(origin), lines, emptyItems }
      baseLine = origin + 1
      lines = []
      emptyItems = []
    }
    yield { baseLines: baseLinesUpTo(aTo), lines, emptyItems }
  }

  private link(baseLine: number, line: number): void {
    this.originOf[line] = baseLine
    this.continuedBy[baseLine] = line
    const baseWords = this.baseWords.get(baseLine)
    const words = this.words.get(line)
    if (!baseWords || !words) return
    this.baseWords.set(baseLine, withoutShared(baseWords, words))
    this.words.set(line, withoutShared(words, baseWords))
  }

  private wordsOf({ text }: Line): string[] {
    spend(this.budget, text.length)
    return wordsIn(text)
  }

  private isUnlinked(line: number): boolean {
    return intAt(this.originOf, line) < 0
  }

  private isUnlinkedBase(baseLine: number): boolean {
    return intAt(this.continuedBy, baseLine) < 0
  }
}

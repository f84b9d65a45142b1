import { addToGroup } from '../../values/addToGroup'
import { at, intAt } from '../../values/at'
import { compareTexts } from '../../values/compareTexts'
import { diffRunsCoarse, sharedIds } from '../diff/runDiff'
import { spend, type WorkBudget } from '../diff/workBudget'
import { type LineOrigins, lineOrigins } from './lineOrigins'
import { mergeLead } from './mergeLead'
import { mergeWords, type ThreeTexts } from './mergeWords'
import {
  type Arrival,
  CONTINUATION,
  depthOf,
  type NestedArrival,
  nestArrivals,
} from './nestArrivals'
import {
  fillNumbers,
  isEmptyItem,
  isItem,
  isOneBreak,
  type NoteLine,
  type SplitNote,
  splitLines,
} from './noteLines'
import { addsNothing, isNew } from './words'

export type MergedLines = {
  text: string
  /** Lines of their text that conflict with ours. Adjacent lines stay together. */
  setAside: string[]
  /** How many of their deletions were skipped because our side had changed the words. */
  refused: number
}

/**
 * Merges two changed versions of a note. A line that one side moved stays in its new place, and word changes from both
 * sides are combined.
 */
export function mergeLines(texts: ThreeTexts, budget: WorkBudget): MergedLines {
  const base = splitLines(texts.base, budget)
  const ours = splitLines(texts.ours, budget, base)
  const theirs = splitLines(texts.theirs, budget, base)
  const keysOf = ({ lines }: SplitNote) => lines.map(({ key }) => key)
  const [ids, ourIds, theirIds] = sharedIds(keysOf(base), keysOf(ours), keysOf(theirs))
  const before = { lines: base.lines, ids }
  const us = lineOrigins(before, { lines: ours.lines, ids: ourIds }, budget)
  const them = lineOrigins(before, { lines: theirs.lines, ids: theirIds }, budget)
  const blockOf = blocksOf(us.joinedTo, them.joinedTo)
  return new LineMerge(
    new BlockLines(base, blockOf, blockOf),
    new Side(ours, blockOf, us),
    new Side(theirs, blockOf, them),
    budget,
  ).run()
}

/** The block of each base line. If a side joined lines 3 and 4 into one, both are in block 3. */
function blocksOf(...joined: Int32Array[]): Int32Array {
  const blockOf = Int32Array.from(joined[0] ?? [], (_, line) => line)
  const blockAt = (line: number) => {
    let block = line
    while (intAt(blockOf, block) !== block) block = intAt(blockOf, block)
    return block
  }
  for (const joinedTo of joined) {
    joinedTo.forEach((other, line) => {
      if (other === line) return
      const [one, two] = [blockAt(line), blockAt(other)]
      blockOf[Math.max(one, two)] = Math.min(one, two)
    })
  }
  return blockOf.map((_, line) => blockAt(line))
}

/** One version of the note, with its lines grouped by the block of the base that they come from. */
class BlockLines {
  readonly lines: readonly NoteLine[]
  readonly tail: string
  /** The first line of each block, or -1. */
  private readonly first: Int32Array
  /** For each line, the next line of the same block, or -1. */
  private readonly next: Int32Array

  constructor({ lines, tail }: SplitNote, blockOf: Int32Array, blockOfLine: Int32Array) {
    this.lines = lines
    this.tail = tail
    this.first = new Int32Array(blockOf.length).fill(-1)
    this.next = new Int32Array(lines.length).fill(-1)
    for (let line = lines.length - 1; line >= 0; line--) {
      const block = intAt(blockOfLine, line)
      if (block < 0) continue
      this.next[line] = intAt(this.first, block)
      this.first[block] = line
    }
  }

  linesOf(block: number): number[] {
    const lines: number[] = []
    for (let line = intAt(this.first, block); line >= 0; line = intAt(this.next, line)) {
      lines.push(line)
    }
    return lines
  }

  textOf(lines: readonly number[]): string {
    return this.joined(lines, ({ text }) => text)
  }

  /** Includes list numbers, for which `textOf` has placeholders. */
  writtenOf(lines: readonly number[]): string {
    return this.joined(lines, ({ written }) => written)
  }

  private joined(
    [first = -1, ...rest]: readonly number[],
    textOfLine: (line: NoteLine) => string,
  ): string {
    const start = this.lines[first]
    if (!start) return ''
    return rest.reduce((text, line) => {
      const next = at(this.lines, line)
      return text + next.lead + textOfLine(next)
    }, textOfLine(start))
  }
}

class Side extends BlockLines {
  constructor(
    note: SplitNote,
    private readonly blockOf: Int32Array,
    private readonly origins: LineOrigins,
  ) {
    super(
      note,
      blockOf,
      origins.originOf.map((origin) => blockOf[origin] ?? -1),
    )
  }

  /** The lines that a side added or moved, grouped by the last unmoved base line above them. */
  arrivals(side: 'ours' | 'theirs'): Map<number, Arrival[]> {
    const { originOf, moved } = this.origins
    const arrivals = new Map<number, Arrival[]>()
    let above = -1
    this.lines.forEach((line, index) => {
      const origin = intAt(originOf, index)
      if (origin >= 0 && !moved.has(index)) {
        above = Math.max(above, origin)
        return
      }
      const block = this.blockOf[origin] ?? -1
      if (block >= 0 && this.linesOf(block)[0] !== index) return
      addToGroup(arrivals, above, { line, block, ours: -1, theirs: -1, [side]: index })
    })
    return arrivals
  }
}

/** A piece of the merged text, and its lines in our and their text. `NOWHERE` if a side doesn't have it. */
type Piece = { text: string; block: number; ours: Stretch; theirs: Stretch }
type Stretch = { first: number; last: number }
/** `last` is -3, so that `last + 1` never equals a `first`, which is always at least -1. */
const NOWHERE: Stretch = { first: -1, last: -3 }

class LineMerge {
  private readonly pieces: Piece[] = []
  private readonly writtenBlocks = new Set<number>()
  private readonly aside: number[] = []
  /** For each base line that one side moved, what the other side added to it or its section. */
  private readonly additions = new Map<number, NestedArrival[]>()
  private refused = 0

  constructor(
    private readonly base: BlockLines,
    private readonly ours: Side,
    private readonly theirs: Side,
    private readonly budget: WorkBudget,
  ) {}

  run(): MergedLines {
    const ourArrivals = this.ours.arrivals('ours')
    const theirArrivals = this.theirs.arrivals('theirs')
    const moved = new Set<number>()
    for (const list of [...ourArrivals.values(), ...theirArrivals.values()]) {
      for (const { block } of list) moved.add(block)
    }
    const ours = this.nestAll(ourArrivals, moved)
    const theirs = this.nestAll(theirArrivals, moved)
    for (let line = -1; line < this.base.lines.length; line++) {
      if (line >= 0 && !moved.has(line)) this.writeBlock(line)
      this.writeArrivals(ours.get(line) ?? [], theirs.get(line) ?? [])
    }
    const text = this.pieces.map((piece, index) => this.leadOf(piece, index) + piece.text).join('')
    const tailOf = ({ lines, tail }: BlockLines) => (lines.length > 0 ? tail : undefined)
    const tail = mergeLead(tailOf(this.base), tailOf(this.ours), tailOf(this.theirs))
    return {
      text: fillNumbers(text + (text === '' ? '' : tail)),
      setAside: this.asideTexts(),
      refused: this.refused,
    }
  }

  /** Leaves out what one side added to a section that the other side moved, because it moves along with the section. */
  private nestAll(
    arrivals: ReadonlyMap<number, Arrival[]>,
    moved: ReadonlySet<number>,
  ): Map<number, NestedArrival[]> {
    const nested = new Map(Array.from(arrivals, ([line, list]) => [line, nestArrivals(list)]))
    let outer = Number.POSITIVE_INFINITY
    this.base.lines.forEach((line, index) => {
      outer = moved.has(index) ? Math.min(outer, depthOf(line)) : Number.POSITIVE_INFINITY
      const added = nested.get(index)
      if (!added || !moved.has(index)) return
      // Lines that were moved here don't move along. If each side moved a line to the other one, both would be lost.
      const movesAlong = (arrival: NestedArrival) =>
        isAdded(arrival) && (arrival.depth > outer || arrival.depth === CONTINUATION)
      for (const arrival of added.filter(movesAlong)) addToGroup(this.additions, index, arrival)
      const stays = added.filter((arrival) => !movesAlong(arrival))
      nested.set(index, stays)
    })
    return nested
  }

  /** Writes a line once if both sides added it. The order doesn't depend on which side is ours. */
  private writeArrivals(ours: NestedArrival[], theirs: NestedArrival[] = []): void {
    if (ours.length + theirs.length === 0) return
    const keyOf = ({ key }: NestedArrival) => key
    const [a, b] = sharedIds(ours.map(keyOf), theirs.map(keyOf))
    let our = 0
    let their = 0
    const writeSame = (end: number) => {
      for (; our < end; our++, their++) {
        const [one, other] = [at(ours, our), at(theirs, their)]
        this.writeArrival({ ...one, theirs: other.theirs })
        this.writeArrivals(one.inner, other.inner)
      }
    }
    for (const run of diffRunsCoarse(a, b, this.budget)) {
      writeSame(run.aFrom)
      for (const arrival of inOrder(ours.slice(our, run.aTo), theirs.slice(their, run.bTo))) {
        this.writeArrival(arrival)
        this.writeArrivals(arrival.inner)
      }
      our = run.aTo
      their = run.bTo
    }
    writeSame(ours.length)
  }

  private writeArrival({ block, ours, theirs }: Arrival): void {
    if (block >= 0) {
      this.writeBlock(block)
      const added = this.additions.get(block) ?? []
      this.additions.delete(block)
      this.writeArrivals(added)
      return
    }
    const texts = [this.ours.lines[ours]?.text ?? '', this.theirs.lines[theirs]?.text ?? '']
    // If both sides added the same checklist item, the ticked one is used.
    const text = texts.sort().at(-1) ?? ''
    this.pieces.push({ text, block, ours: stretchOf([ours]), theirs: stretchOf([theirs]) })
  }

  private writeBlock(block: number): void {
    const baseLines = this.base.linesOf(block)
    if (baseLines.length === 0 || this.writtenBlocks.has(block)) return
    this.writtenBlocks.add(block)
    const ourLines = this.ours.linesOf(block)
    const theirLines = this.theirs.linesOf(block)
    const { text, kept } = this.mergedBlock({
      base: this.base.textOf(baseLines),
      ours: this.ours.textOf(ourLines),
      theirs: this.theirs.textOf(theirLines),
    })
    if (kept === 'both') this.setAside(baseLines, theirLines)
    if (kept === 'ours') this.refused++
    if (text === '') return
    this.pieces.push({
      text,
      block,
      ours: stretchOf(ourLines),
      theirs: kept ? NOWHERE : stretchOf(theirLines),
    })
  }

  /**
   * If the sides conflict, `text` is our text, and `kept` says what becomes of their change: "both"
   * if it is set aside, "ours" if it was a deletion, which is ignored.
   */
  private mergedBlock(texts: ThreeTexts): { text: string; kept?: 'both' | 'ours' } {
    const { base, ours, theirs } = texts
    if (ours === theirs || theirs === base) return { text: ours }
    if (ours === base) return { text: theirs }
    spend(this.budget, ours.length + theirs.length)
    if (isGone(ours)) {
      // Text that shares no word with the deleted line counts as a new item.
      if (isNew(theirs, base)) return { text: theirs }
      return addsNothing(theirs, base) ? { text: ours } : { text: ours, kept: 'both' }
    }
    if (isGone(theirs)) {
      if (isNew(ours, base)) return { text: ours }
      return addsNothing(ours, base) ? { text: theirs } : { text: ours, kept: 'ours' }
    }
    const merged = mergeWords(texts, this.budget)
    return merged === null ? { text: ours, kept: 'both' } : { text: merged }
  }

  private setAside(baseLines: readonly number[], theirLines: readonly number[]): void {
    const baseTexts = new Set(baseLines.map((line) => at(this.base.lines, line).text))
    const changed = theirLines.filter((line) => !baseTexts.has(at(this.theirs.lines, line).text))
    this.aside.push(...changed)
    if (changed.length === 0) this.refused++
  }

  private asideTexts(): string[] {
    const groups: number[][] = []
    for (const line of this.aside.sort((a, b) => a - b)) {
      const last = groups.at(-1)
      if (last?.at(-1) === line - 1) last.push(line)
      else groups.push([line])
    }
    return groups.map((group) => this.theirs.writtenOf(group))
  }

  private leadOf(piece: Piece, index: number): string {
    const { base, ours, theirs } = this
    const above = this.pieces[index - 1]
    if (!above) return mergeLead(base.lines[0]?.lead, ours.lines[0]?.lead, theirs.lines[0]?.lead)
    const lead = this.leadBetween(above, piece)
    // Directly below a list item, a plain line would become part of that item, so it gets a blank line above it.
    const isAttached = (lines: readonly NoteLine[], line: number) =>
      isBelowItem(lines[line - 1]?.text, lines[line]?.text) && isOneBreak(lines[line]?.lead)
    const wasSeparate =
      !isAttached(ours.lines, piece.ours.first) && !isAttached(theirs.lines, piece.theirs.first)
    const lastAbove = above.text.slice(above.text.search(/[^\r\n]*$/))
    return wasSeparate && isOneBreak(lead) && isBelowItem(lastAbove, piece.text)
      ? lead + lead
      : lead
  }

  /** The line breaks between two pieces, if possible copied from a side where they are adjacent. */
  private leadBetween(above: Piece, piece: Piece): string {
    const { base, ours, theirs } = this
    const baseLead = base.lines[piece.block]?.lead
    const our = ours.lines[piece.ours.first]?.lead
    const their = theirs.lines[piece.theirs.first]?.lead
    const followsOurs = above.ours.last + 1 === piece.ours.first
    const followsTheirs = above.theirs.last + 1 === piece.theirs.first
    if (followsOurs || followsTheirs) {
      return mergeLead(baseLead, followsOurs ? our : undefined, followsTheirs ? their : undefined)
    }
    const ourNext = ours.lines[above.ours.last + 1]?.lead
    const theirNext = theirs.lines[above.theirs.last + 1]?.lead
    const lead =
      mergeLead(breakIn(baseLead), breakIn(our), breakIn(their)) ||
      mergeLead(undefined, breakIn(ourNext), breakIn(theirNext)) ||
      '\n'
    // Items from both sides form one list, without blank lines between them.
    const isInList = isItem(above.text) && isItem(piece.text)
    return isInList ? (/\r\n|\r|\n/.exec(lead)?.[0] ?? lead) : lead
  }
}

function isAdded({ block, inner }: NestedArrival): boolean {
  return block < 0 && inner.every(isAdded)
}

/** An item that one side added stays above a heading that the other side added, because it belongs to the text above. */
function inOrder(...sides: NestedArrival[][]): NestedArrival[] {
  const sorted = sides.sort((one, other) => compareTexts(one[0]?.key ?? '', other[0]?.key ?? ''))
  return sorted.flat().sort((one, other) => other.depth - one.depth)
}

function isGone(text: string): boolean {
  return text === '' || isEmptyItem(text)
}

function isBelowItem(above = '', text = ''): boolean {
  return isItem(above) && !isItem(text) && !/^\s*(?:#{1,6}\s|```|~~~)/.test(text)
}

/** Returns undefined for the first line of a text, which has no line break before it to copy. */
function breakIn(lead: string | undefined): string | undefined {
  return lead && /[\r\n]/.test(lead) ? lead : undefined
}

function stretchOf(lines: readonly number[]): Stretch {
  const first = lines[0] ?? -1
  return first < 0 ? NOWHERE : { first, last: lines.at(-1) ?? first }
}

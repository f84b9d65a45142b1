/*
 * Links the lines of the wanted text to the base lines they may have grown from, and the changes
 * to the lines they removed or wrote. The constructor does the shared work once: it finds the
 * lines removed whole, then the place of each change, in that order because the places depend on
 * the removals. Questions about items are answered from maps that are built on first use and then
 * kept. Those maps narrow the candidates by a token or an item, and a comparison of tokens settles
 * most matches. Apart from these maps, only the record behind `firstTime` changes after
 * construction.
 */
import { at, intAt } from './at'
import {
  addsLinesAfter,
  addsLinesBefore,
  changedLines,
  lineNumbersOf,
  linesRemovedWhole,
} from './changedLines'
import type { Change } from './changeList'
import { FixedLines } from './fixedLines'
import { hasWord, typedIntoTokens } from './itemText'
import { LineItems, listUnder } from './lineItems'
import type { MergeTexts } from './mergeTexts'
import { TakenItem, type TakenLine } from './takenItem'
import { addedUp, sharedOf, type WordCounts } from './wordCounts'

/** Where a change of the wanted text stands in the base, and the lines it wrote. */
export type ChangePlace = {
  /** First and last base line it touches; null when it adds whole lines between base lines. */
  x: { first: number; last: number } | null
  at: number
  /**
   * Numbers of wanted lines, ascending and without blank ones. The list is never empty, because a
   * change without such lines gets no place at all.
   */
  phoneLines: number[]
}

/** The same with the nearest fixed base lines above and below. */
type ChangeShape = ChangePlace & { low: number; high: number }

/**
 * `index` is the position of the change among their changes, and `lines` holds base lines that it
 * removes whole and that aren't blank.
 */
type Mover = { index: number; lines: number[] }
type LineOfChange = { index: number; line: number }

/**
 * Answers where the lines of the wanted text, typed on a phone, came from and went to. Changes are
 * given by their index, lines by their number.
 */
export class GuessingAid {
  readonly baseLines: LineItems
  readonly wantedLines: LineItems
  /** Changes that remove whole lines which the current text left alone. */
  readonly takers: readonly Mover[]
  /**
   * Unlike `takers`, this keeps removed lines that the current text changed as well.
   */
  private readonly movers: readonly Mover[]
  private readonly wholeLines: ReadonlyMap<number, number[]>
  /**
   * Also holds changes that remove nothing but blank lines, which `movers` leaves out.
   */
  private readonly takesLine = new Set<number>()
  private readonly fixed: FixedLines
  private readonly lineNumbers: Int32Array
  private readonly wantedStarts: number[]
  private readonly places: (ChangePlace | null)[]
  private readonly seen = new Set<string>()
  /**
   * This map and the next three stay undefined until a method needs them. They never have to be
   * rebuilt, since what they are made from is fixed by the constructor.
   */
  private takenByToken: Map<string, TakenItem[]> | undefined
  private removedByToken: Map<string, LineOfChange[]> | undefined
  private makersByItem: Map<string, number[]> | undefined
  private makersByLine: Map<number, number[]> | undefined

  constructor(private readonly texts: MergeTexts) {
    const { base, ours, theirs, wanted } = texts
    this.baseLines = new LineItems(base.text)
    this.wantedLines = new LineItems(wanted)
    // Offsets at which the wanted lines begin. `\r\n` comes first in the pattern so that it counts
    // as one break: `ab\r\nc` gives 0 and 4.
    this.wantedStarts = [0, ...Array.from(wanted.matchAll(/\r\n|\r|\n/g), endOfMatch)]
    this.lineNumbers = lineNumbersOf(base)
    const changedByThem = changedLines(base, this.lineNumbers, theirs)
    const changedByUs = changedLines(base, this.lineNumbers, ours)
    this.fixed = new FixedLines(this.baseLines, this.wantedLines, changedByThem)

    const movers: Mover[] = []
    theirs.forEach((change, index) => {
      const lines = linesRemovedWhole(texts, this.lineNumbers, change)
      if (lines.length > 0) this.takesLine.add(index)
      const worded = lines.filter((line) => !this.baseLines.isBlank(line))
      if (worded.length > 0) movers.push({ index, lines: worded })
    })
    this.movers = movers
    this.wholeLines = new Map(movers.map(({ index, lines }) => [index, lines]))
    this.takers = movers
      .map(({ index, lines }) => ({ index, lines: lines.filter((line) => !changedByUs.has(line)) }))
      .filter(({ lines }) => lines.length > 0)
    // Has to come after the loop above, because `findPhoneLines` reads `takesLine`.
    this.places = theirs.map((change, index) => this.findPlace(change, index))
  }

  placeOf(index: number): ChangePlace | null {
    return this.places[index] ?? null
  }

  shapeOf(index: number): ChangeShape | null {
    const place = this.placeOf(index)
    if (!place) return null
    const first = place.x?.first ?? place.at
    const next = place.x ? place.x.last + 1 : place.at
    return {
      ...place,
      low: this.fixed.nearestFixed(first - 1, -1),
      high: this.fixed.nearestFixed(next, 1),
    }
  }

  private findPlace(change: Change, index: number): ChangePlace | null {
    const { base } = this.texts
    const phoneLines = this.findPhoneLines(change, index)
    if (phoneLines.length === 0) return null
    const first = intAt(this.lineNumbers, change.f)
    if (addsLinesBefore(base, change)) return { x: null, at: first, phoneLines }
    if (addsLinesAfter(base, change)) return { x: null, at: first + 1, phoneLines }
    // `t` is exclusive, so the last touched character is at `t - 1`. For an insertion `f` equals
    // `t`, and the maximum keeps it from slipping back to the character before.
    const last = intAt(this.lineNumbers, Math.max(change.f, change.t - 1))
    return { x: { first, last }, at: first, phoneLines }
  }

  private findPhoneLines({ f, t, put, at: offset }: Change, index: number): number[] {
    const firstWord = put.search(/\S/)
    if (firstWord < 0) {
      // The change wrote no visible text. Added blank space and removed whole lines leave no line
      // to point to, but a deletion inside a line has still edited that line.
      if (f === t || this.takesLine.has(index)) return []
      const line = this.wantedLineAt(offset)
      return this.wantedLines.isBlank(line) ? [] : [line]
    }
    const first = this.wantedLineAt(offset + firstWord)
    // Trimming keeps breaks at either end from pulling in neighbouring lines. With `\n milk\n`
    // written at offset 10, the first word character is at 12 and the last at 10 + 6 - 1 = 15.
    const last = this.wantedLineAt(offset + put.trimEnd().length - 1)
    const lines = Array.from({ length: last - first + 1 }, (_, i) => first + i)
    return lines.filter((line) => !this.wantedLines.isBlank(line))
  }

  private wantedLineAt(offset: number): number {
    let low = 0
    let high = this.wantedStarts.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (at(this.wantedStarts, middle) <= offset) low = middle + 1
      else high = middle
    }
    return low - 1
  }

  /** The base lines that a change removes whole. */
  wholeLinesOf(index: number): readonly number[] {
    return this.wholeLines.get(index) ?? []
  }

  typedInto(baseLine: number, phoneLine: number): boolean {
    return typedIntoTokens(this.baseLines.tokensOf(baseLine), this.wantedLines.tokensOf(phoneLine))
  }

  /**
   * A base line without any word token has to match exactly, as its few marks would fit too many
   * lines. A line with no tokens matches nothing.
   */
  private sameItem(baseLine: number, phoneLine: number): boolean {
    const tokens = this.baseLines.tokensOf(baseLine)
    if (tokens.some(hasWord)) return this.typedInto(baseLine, phoneLine)
    return tokens.length > 0 && tokens.join(' ') === this.wantedLines.tokensOf(phoneLine).join(' ')
  }

  /** True on the first call for an item: what goes with it needs to be held only once. */
  firstTime(kind: 'removed' | 'same' | 'typed', line: number): boolean {
    // `line` is a wanted line for `removed` but a base line for the other two kinds. The entries
    // are functions so that only the requested one reads its line.
    const item = {
      removed: () => this.wantedLines.tokensOf(line).join(' '),
      same: () => this.baseLines.itemOf(line),
      typed: () => this.baseLines.tokensOf(line).join(' '),
    }[kind]()
    // The kind is part of the key, so the same item can be new once for each kind.
    const key = `${kind}\u0001${item}`
    if (this.seen.has(key)) return false
    this.seen.add(key)
    return true
  }

  /** Items that the wanted text removed and that can live on in this phone line. */
  takenItemsTypedInto(phoneLine: number): TakenItem[] {
    this.takenByToken ??= this.indexTakenItems()
    const byToken = this.takenByToken
    const tokens = this.wantedLines.tokensOf(phoneLine)
    // An item is filed under a single token, so dropping repeated tokens is enough to return it
    // only once.
    return [...new Set(tokens)]
      .flatMap((token) => byToken.get(token) ?? [])
      .filter((item) => typedIntoTokens(item.tokens, tokens))
  }

  private indexTakenItems(): Map<string, TakenItem[]> {
    const entries = new Map<string, TakenLine[]>()
    // `taker` is a position in `takers`, not the index of a change.
    this.takers.forEach(({ lines }, taker) => {
      for (const line of lines) {
        listUnder(entries, this.baseLines.tokensOf(line).join(' '), { taker, line })
      }
    })
    const byToken = new Map<string, TakenItem[]>()
    for (const sameItems of entries.values()) {
      // The lines of a group have the same joined tokens, so the first one can speak for the
      // others.
      const tokens = this.baseLines.tokensOf(at(sameItems, 0).line)
      listUnder(byToken, this.baseLines.rarestOf(tokens), new TakenItem(tokens, sameItems))
    }
    return byToken
  }

  /** Changes that wrote a line which can have grown from this base line. */
  phoneChangesWithItemOf(baseLine: number): number[] {
    if (this.baseLines.isBlank(baseLine)) return []
    this.makersByLine ??= this.indexMakers()
    const byLine = this.makersByLine
    return unique(this.linesGrownFrom(baseLine).flatMap((line) => byLine.get(line) ?? []))
  }

  private linesGrownFrom(baseLine: number): number[] {
    // Starting from the rarest token keeps the list of candidates short before the full
    // comparison.
    const rarest = this.wantedLines.rarestOf(this.baseLines.tokensOf(baseLine))
    const candidates = this.wantedLines.linesHolding(rarest)
    return candidates.filter((phoneLine) => this.typedInto(baseLine, phoneLine))
  }

  private indexMakers(): Map<number, number[]> {
    const makers = new Map<number, number[]>()
    // Several changes can have written into one line, so a line maps to a list. Changes without a
    // place add nothing.
    this.places.forEach((place, index) => {
      for (const line of place?.phoneLines ?? []) listUnder(makers, line, index)
    })
    return makers
  }

  /** Changes that wrote this base line's item, ticked or not. */
  phoneChangesMakingItem(baseLine: number): number[] {
    if (!this.makersByItem) {
      this.makersByItem = new Map()
      for (const [index, place] of this.places.entries()) {
        for (const line of place?.phoneLines ?? []) {
          listUnder(this.makersByItem, this.wantedLines.itemOf(line), index)
        }
      }
    }
    return unique(this.makersByItem.get(this.baseLines.itemOf(baseLine)) ?? [])
  }

  /** Changes that removed a base line which can have become this phone line. */
  removalsOfItem(phoneLine: number): number[] {
    if (!this.removedByToken) {
      this.removedByToken = new Map()
      // Goes through `movers` rather than `takers`, so a removal counts even if the current text
      // changed that line too.
      for (const { index, lines } of this.movers) {
        for (const line of lines) {
          const token = this.baseLines.rarestOf(this.baseLines.tokensOf(line))
          listUnder(this.removedByToken, token, { index, line })
        }
      }
    }
    const byToken = this.removedByToken
    const removed = [...new Set(this.wantedLines.tokensOf(phoneLine))]
      .flatMap((token) => byToken.get(token) ?? [])
      .filter(({ line }) => this.sameItem(line, phoneLine))
    // A change that removed two fitting lines would otherwise be listed twice.
    return unique(removed.map(({ index }) => index))
  }

  /** The worded base lines of which nothing is left in what the change wrote. */
  overwrittenBy(index: number): number[] {
    const place = this.placeOf(index)
    // Without touched base lines there is nothing to overwrite, so whole added lines give an empty
    // list.
    if (!place?.x) return []
    const written = this.wordsInPhoneLines(place.phoneLines)
    return linesOf(place).filter((line) => {
      const words = this.baseLines.wordsOfLine(line)
      // One shared word is enough to keep a line off the list. Lines without words are skipped,
      // since they would always share nothing.
      return words.size > 0 && sharedOf(words, written) === 0
    })
  }

  typesIntoAnotherLine(index: number, baseLine: number): boolean {
    const place = this.placeOf(index)
    if (!place?.x) return false
    const first = at(place.phoneLines, 0)
    const last = at(place.phoneLines, place.phoneLines.length - 1)
    // True when a line in the change's range fits this base line but fits another base line
    // touched by the change as well, so that it can't be credited to this one alone.
    return this.linesGrownFrom(baseLine).some(
      (phoneLine) =>
        phoneLine >= first &&
        phoneLine <= last &&
        linesOf(place).some((line) => line !== baseLine && this.typedInto(line, phoneLine)),
    )
  }

  wordsInPhoneLines(lines: readonly number[]): WordCounts {
    return addedUp(lines.map((line) => this.wantedLines.wordsOfLine(line)))
  }

  wordsInBaseLines(lines: readonly number[]): WordCounts {
    return addedUp(lines.map((line) => this.baseLines.wordsOfLine(line)))
  }
}

/** The base lines that a change touches. */
export function linesOf({ x }: ChangePlace): number[] {
  // Both ends are included: 3 to 5 gives 3, 4 and 5.
  return x ? Array.from({ length: x.last - x.first + 1 }, (_, i) => x.first + i) : []
}

function endOfMatch(match: RegExpExecArray): number {
  return match.index + match[0].length
}

/** In order, so that changes are held in the order they stand in. */
function unique(indices: readonly number[]): number[] {
  // The comparison is needed because the default sort goes by text and would put 10 before 9.
  return [...new Set(indices)].sort((a, b) => a - b)
}

import { at } from '../at'
import { sharedOf, type WordCounts } from '../changes/wordCounts'
import type { MergeTexts } from '../mergeTexts'
import { baseLinesOf, type ChangePlace } from './changePlace'
import { ItemMoves } from './itemMoves'
import type { RemovedLine } from './removedItem'

/** What the rules below work with. Changes are given by their index. */
type Company = {
  moves: ItemMoves
  /** Whether a change can still be held. */
  isFree: (index: number) => boolean
  hold: (index: number) => void
}

/**
 * Adds to the held changes of the wanted text those that belong to them. A moved item is a removal
 * and an addition: holding only one of them would lose the item or leave it in the note twice.
 */
export function holdWhatGoesWith(
  held: Set<number>,
  absorbed: ReadonlySet<number>,
  texts: MergeTexts,
): void {
  if (held.size === 0) return
  const { theirs } = texts
  const waiting = [...held]
  const isFree = (index: number) => !held.has(index) && !absorbed.has(index)
  const hold = (index: number) => {
    if (!isFree(index)) return
    held.add(index)
    waiting.push(index)
  }
  const company = { moves: new ItemMoves(texts), isFree, hold }
  for (let index = waiting.pop(); index !== undefined; index = waiting.pop()) {
    const change = at(theirs, index)
    if (theirs[index + 1]?.f === change.t) hold(index + 1)
    if (theirs[index - 1]?.t === change.f) hold(index - 1)
    holdPossibleSources(index, company)
    holdPossibleTargets(index, company)
    holdOtherHalf(index, company)
    holdCopies(index, company)
  }
}

/** Holds removals nearby when their items may live on in what the held change wrote. */
function holdPossibleSources(held: number, { moves, isFree, hold }: Company): void {
  const place = moves.placeOf(held)
  if (!place) return
  const exchange = exchangeOf(moves, place)
  const { above, below } = moves.fixedLinesAround(place)
  const mayComeFrom = ({ index, line }: RemovedLine) => {
    const isOwnLine = place.from <= line && line < place.to
    return !isOwnLine && canBeSwapped(exchange, exchangeOf(moves, moves.placeOf(index), [line]))
  }
  for (const item of place.wantedLines.flatMap((line) => moves.removedItemsIn(line))) {
    let next = item.firstAfter(above)
    while (next < item.entries.length) {
      const entry = at(item.entries, next)
      if (entry.line >= below) break
      if (!isFree(entry.index)) {
        item.drop(next)
      } else if (mayComeFrom(entry)) {
        hold(entry.index)
        item.drop(next)
      }
      next = item.alive(next + 1)
    }
  }
}

/** Holds changes nearby that may have written the items which the held change overwrote. */
function holdPossibleTargets(held: number, { moves, isFree, hold }: Company): void {
  const place = moves.placeOf(held)
  if (!place) return
  const exchange = exchangeOf(moves, place)
  const ownLines = baseLinesOf(place)
  const grewFromOwnLines = () =>
    ownLines.some((line) => place.wantedLines.some((wanted) => moves.typedInto(line, wanted)))
  if (sharedOf(exchange.written, exchange.replaced) > 0 || grewFromOwnLines()) return

  const { above, below } = moves.fixedLinesAround(place)
  for (const line of ownLines) {
    for (const index of moves.changesGrownFrom(line).filter(isFree)) {
      const other = moves.placeOf(index)
      const isNearby = other && above < other.from && other.to <= below
      if (isNearby && canBeSwapped(exchange, exchangeOf(moves, other))) hold(index)
    }
  }
}

/** Holds the other half of a move: where the item was typed again, or where it was removed. */
function holdOtherHalf(held: number, { moves, isFree, hold }: Company): void {
  for (const line of moves.linesRemovedBy(held)) {
    if (!moves.isFirstTime('typed', line)) continue
    for (const index of moves.changesGrownFrom(line).filter(isFree)) {
      if (!moves.isGrownFromAnother(index, line)) hold(index)
    }
  }
  const place = moves.placeOf(held)
  if (!place) return
  const { replaced } = exchangeOf(moves, place)
  for (const wantedLine of place.wantedLines) {
    const isNew = sharedOf(moves.wantedLines.wordsOf([wantedLine]), replaced) === 0
    if (!isNew || !moves.isFirstTime('removed', wantedLine)) continue
    moves.removalsBehind(wantedLine).filter(isFree).forEach(hold)
  }
}

/** Holds the changes that wrote an overwritten item elsewhere. */
function holdCopies(held: number, { moves, isFree, hold }: Company): void {
  const place = moves.placeOf(held)
  if (!place) return
  const { written } = exchangeOf(moves, place)
  for (const line of baseLinesOf(place)) {
    const words = moves.baseLines.wordsOf([line])
    const isOverwritten = words.size > 0 && sharedOf(words, written) === 0
    if (!isOverwritten || !moves.isFirstTime('same', line)) continue
    moves.changesWriting(line).filter(isFree).forEach(hold)
  }
}

/** The words a change wrote and the words that stood there before. */
type Exchange = { written: WordCounts; replaced: WordCounts }

function exchangeOf(
  moves: ItemMoves,
  place: ChangePlace | null,
  baseLines = place ? baseLinesOf(place) : [],
): Exchange {
  return {
    written: moves.wantedLines.wordsOf(place?.wantedLines ?? []),
    replaced: moves.baseLines.wordsOf(baseLines),
  }
}

/** Whether each change fits what the other replaced at least as well as what it replaced itself. */
function canBeSwapped(one: Exchange, other: Exchange): boolean {
  const crossed = sharedOf(one.written, other.replaced) + sharedOf(other.written, one.replaced)
  const straight = sharedOf(one.written, one.replaced) + sharedOf(other.written, other.replaced)
  return crossed >= straight
}

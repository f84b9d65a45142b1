import { at } from './at'
import { type ChangePlace, type GuessingAid, linesOf } from './guessingAid'
import { sharedOf, type WordCounts } from './wordCounts'

/** Finds the changes that must be held back together with a held one. */
type Company = {
  aid: GuessingAid
  /** Whether a change can still be held. */
  isFree: (index: number) => boolean
  hold: (index: number) => void
}

/** Without its company a held change would lose an item or leave it in the note twice. */
export function holdWithHeld(held: number, company: Company): void {
  guessedWith(held, company)
  movedWith(held, company)
  overwrittenWith(held, company)
}

/** What a change wrote and what stood there before. */
type Exchange = { written: WordCounts; replaced: WordCounts }

/** Holds changes between the same fixed lines whose words can't tell which item went where. */
function guessedWith(held: number, { aid, isFree, hold }: Company): void {
  const shape = aid.shapeOf(held)
  if (!shape) return
  const exchangeOf = (place: ChangePlace | null, baseLines: readonly number[]) => ({
    written: aid.wordsInPhoneLines(place?.phoneLines ?? []),
    replaced: aid.wordsInBaseLines(baseLines),
  })
  const ownLines = linesOf(shape)
  const own = exchangeOf(shape, ownLines)
  const isOwnLine = (line: number) =>
    shape.x !== null && line >= shape.x.first && line <= shape.x.last

  for (const phoneLine of shape.phoneLines) {
    for (const item of aid.takenItemsTypedInto(phoneLine)) {
      let entry = item.firstAfter(shape.low)
      while (entry < item.entries.length) {
        const { taker, line } = at(item.entries, entry)
        if (line >= shape.high) break
        const { index } = at(aid.takers, taker)
        if (!isFree(index)) {
          item.drop(entry)
        } else if (!isOwnLine(line)) {
          const other = exchangeOf(aid.placeOf(index), [line])
          if (wordsDoNotTell(own, other)) {
            hold(index)
            item.drop(entry)
          }
        }
        entry = item.alive(entry + 1)
      }
    }
  }

  const grewFromOwnLines = () =>
    ownLines.some((line) => shape.phoneLines.some((phoneLine) => aid.typedInto(line, phoneLine)))
  if (!shape.x || sharedOf(own.written, own.replaced) > 0 || grewFromOwnLines()) return
  for (const line of ownLines) {
    for (const index of aid.phoneChangesWithItemOf(line).filter(isFree)) {
      const place = aid.placeOf(index)
      if (!place) continue
      const isBetween = place.x
        ? shape.low < place.x.first && place.x.last < shape.high
        : shape.low < place.at && place.at <= shape.high
      if (isBetween && wordsDoNotTell(own, exchangeOf(place, linesOf(place)))) hold(index)
    }
  }
}

/** Whether each change fits what the other replaced at least as well as what it replaced itself. */
function wordsDoNotTell(one: Exchange, other: Exchange): boolean {
  const crossed = sharedOf(one.written, other.replaced) + sharedOf(other.written, one.replaced)
  const straight = sharedOf(one.written, one.replaced) + sharedOf(other.written, other.replaced)
  return crossed >= straight
}

/** Holds the other half of a move: where the item was typed again, or where it was removed. */
function movedWith(held: number, { aid, isFree, hold }: Company): void {
  for (const line of aid.wholeLinesOf(held)) {
    if (!aid.firstTime('typed', line)) continue
    for (const index of aid.phoneChangesWithItemOf(line).filter(isFree)) {
      if (!aid.typesIntoAnotherLine(index, line)) hold(index)
    }
  }
  const place = aid.placeOf(held)
  if (!place) return
  const replaced = aid.wordsInBaseLines(linesOf(place))
  for (const phoneLine of place.phoneLines) {
    const isNew = sharedOf(aid.wantedLines.wordsOfLine(phoneLine), replaced) === 0
    if (!isNew || !aid.firstTime('removed', phoneLine)) continue
    aid.removalsOfItem(phoneLine).filter(isFree).forEach(hold)
  }
}

/** Holds the changes that wrote an overwritten item elsewhere. */
function overwrittenWith(held: number, { aid, isFree, hold }: Company): void {
  for (const line of aid.overwrittenBy(held)) {
    if (!aid.firstTime('same', line)) continue
    aid.phoneChangesMakingItem(line).filter(isFree).forEach(hold)
  }
}

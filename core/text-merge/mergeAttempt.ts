import { at } from './at'
import { GuessingAid } from './guessingAid'
import { DEFAULT_NOTICES, keepBothWhole, tailOf } from './keptBeside'
import { holdWithHeld } from './mergeItems'
import type { MergeTexts } from './mergeTexts'
import { changePlacer } from './placeChange'
import { setAside } from './setAside'
import { type SortedChanges, sortChanges } from './sortChanges'
import { applyTextEdits, type TextEdit } from './textEdits'

/** Where the text of a placed change stands in the merged body. */
type Landed = { index: number; from: number; to: number }

export type Outcome = {
  /** Edits of the current text, the appended block last. */
  edits: TextEdit[]
  /** The merged text without the appended block. */
  body: string
  /** How many held changes were kept beside the current text. */
  keptBoth: number
  /** How many removals were not made. */
  keptOther: number
  landed: Landed[]
  result: string
}

/** One three-way merge. It can be tried again with more changes held back. */
export class Merge {
  private readonly sorted: SortedChanges
  private readonly place: ReturnType<typeof changePlacer>
  /** Lives through all attempts: items handled once stay handled. */
  private aid: GuessingAid | undefined

  constructor(private readonly texts: MergeTexts) {
    this.sorted = sortChanges(texts)
    this.place = changePlacer(texts)
  }

  /** Places what can be placed and sets aside what clashes, and the changes to hold back. */
  attempt(holdBack: Iterable<number> = []): Outcome {
    const { current, theirs, notices } = this.texts
    const held = new Set([...this.sorted.clashing, ...holdBack])
    const absorbed = new Set([...this.sorted.absorbed].filter((index) => !held.has(index)))
    this.holdWhatGoesWith(held, absorbed)

    const edits: TextEdit[] = []
    const landed: Landed[] = []
    let moved = 0
    theirs.forEach((change, index) => {
      if (held.has(index) || absorbed.has(index)) return
      const placed = this.place(change, this.sorted.forced.has(index))
      const stretches = placed.map(({ from, to, insert }) => {
        const start = from + moved
        moved += insert.length - (to - from)
        return { from: start, to: start + insert.length }
      })
      edits.push(...placed)
      const first = stretches[0]
      const last = stretches.at(-1)
      if (first && last) landed.push({ index, from: first.from, to: last.to })
    })
    const body = applyTextEdits(current, edits)

    const heldChanges = theirs.filter((_, index) => held.has(index))
    const { texts, keptBoth, keptOther } = setAside(this.texts, heldChanges)
    const counts = { keptBoth, keptOther }
    if (keptBoth + keptOther === 0) return { edits, body, ...counts, landed, result: body }

    const block = [
      ...(keptBoth > 0 ? [`> ${notices.both ?? DEFAULT_NOTICES.both}`, ...texts] : []),
      ...(keptOther > 0 ? [`> ${notices.other}`] : []),
    ]
    const insert = tailOf(body) + block.join('\n\n')
    edits.push({ from: current.length, to: current.length, insert })
    return { edits, body, ...counts, landed, result: body + insert }
  }

  /** Leaves the current text alone and appends the whole wanted text. */
  keepWhole(): Outcome {
    const { current, wanted, notices } = this.texts
    const edits = keepBothWhole(current, wanted, notices.both)
    const result = applyTextEdits(current, edits)
    return { edits, body: current, keptBoth: 1, keptOther: 0, landed: [], result }
  }

  private holdWhatGoesWith(held: Set<number>, absorbed: ReadonlySet<number>): void {
    if (held.size === 0) return
    const { theirs } = this.texts
    this.aid ??= new GuessingAid(this.texts)
    const waiting = [...held]
    const isFree = (index: number) => !held.has(index) && !absorbed.has(index)
    const hold = (index: number) => {
      if (!isFree(index)) return
      held.add(index)
      waiting.push(index)
    }
    const company = { aid: this.aid, isFree, hold }
    for (let index = waiting.pop(); index !== undefined; index = waiting.pop()) {
      const change = at(theirs, index)
      if (theirs[index + 1]?.f === change.t) hold(index + 1)
      if (theirs[index - 1]?.t === change.f) hold(index - 1)
      holdWithHeld(index, company)
    }
  }
}

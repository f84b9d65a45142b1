import { at, intAt } from '../at'
import { type Change, isAddition, isRemoval, isRenumbering } from '../changes/changeList'
import { textBetween } from '../changes/cutText'
import type { MergeTexts } from '../mergeTexts'
import type { TextEdit } from '../textEdits'
import { sideBySide } from './sideBySide'

/** Turns changes of the base into edits of the current text, past the changes made there. */
export function changePlacer({ base, ours }: Pick<MergeTexts, 'base' | 'ours'>) {
  // Entry k: how far the current text has moved against the base after its first k changes.
  const shift = new Int32Array(ours.length + 1)
  ours.forEach(({ f, t, put }, index) => {
    const removed = textBetween(base, f, t).length
    shift[index + 1] = intAt(shift, index) + put.length - removed
  })

  /** How many of our changes end at or before a base token. */
  const endedBy = (token: number) => {
    let low = 0
    let high = ours.length
    while (low < high) {
      const middle = (low + high) >> 1
      if (at(ours, middle).t <= token) low = middle + 1
      else high = middle
    }
    return low
  }
  const offsetAfter = (token: number, changes: number) =>
    intAt(base.starts, token) + intAt(shift, changes)
  const startAt = (token: number) => offsetAfter(token, endedBy(token))
  const endAt = (token: number) => offsetAfter(token, endedBy(token - 1))

  return function place(change: Change, forced: boolean): TextEdit[] {
    const { f, t, put } = change
    if (isAddition(change)) return addition(f, put, forced)
    if (isRemoval(change)) return removals(f, t)
    return [{ from: startAt(f), to: endAt(t), insert: put }]
  }

  /** Our side may have removed some of these tokens already; the numbers it gave go as well. */
  function removals(f: number, t: number): TextEdit[] {
    const edits: TextEdit[] = []
    let rest = f
    const removeUpTo = (end: number) => {
      if (end > rest) edits.push({ from: startAt(rest), to: endAt(end), insert: '' })
    }
    for (let index = endedBy(f); index < ours.length; index++) {
      const gone = at(ours, index)
      if (gone.f >= t) break
      if (isRenumbering(gone, base)) continue
      removeUpTo(gone.f)
      rest = Math.max(rest, gone.t)
    }
    removeUpTo(t)
    return edits
  }

  function addition(spot: number, put: string, forced: boolean): TextEdit[] {
    const insertAt = (offset: number, insert: string) => [{ from: offset, to: offset, insert }]
    const ended = endedBy(spot)
    const our = ours[ended - 1]
    if (our?.t !== spot) return insertAt(offsetAfter(spot, ended), put)

    const begin = offsetAfter(our.f, ended - 1)
    const end = begin + our.put.length
    if (!isAddition(our)) return insertAt(end, put)
    if (our.put === put) return forced ? insertAt(end, put) : []
    const { first, separator } = sideBySide(base, spot, our.put, put)
    return first === put ? insertAt(begin, put + separator) : insertAt(end, separator + put)
  }
}

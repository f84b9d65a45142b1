import { compareTexts } from '@fendles/core/values/compareTexts'

/** The time that an event or task takes up on the page, in minutes of the day. */
export type Interval = { id: string; from: number; to: number }

export type Lane = {
  /** Counted from 0. */
  lane: number
  /** How many lanes there are side by side at this point. */
  lanes: number
}

/** Puts overlapping events side by side. */
export function placeInLanes<S extends Interval>(intervals: readonly S[]): (S & Lane)[] {
  const byStart = intervals.toSorted((a, b) => a.from - b.from || compareTexts(a.id, b.id))
  return overlappingGroups(byStart).flatMap((group) => {
    const laneEnds: number[] = []
    const placed = group.map((one) => {
      const free = laneEnds.findIndex((end) => end <= one.from)
      const lane = free === -1 ? laneEnds.length : free
      laneEnds[lane] = one.to
      return { ...one, lane }
    })
    return placed.map((one) => ({ ...one, lanes: laneEnds.length }))
  })
}

/** Groups events that overlap directly or through others. The events of a group share the page's width. */
function overlappingGroups<S extends Interval>(byStart: readonly S[]): S[][] {
  const groups: S[][] = []
  let end = Number.NEGATIVE_INFINITY
  for (const one of byStart) {
    if (one.from >= end) groups.push([])
    groups.at(-1)?.push(one)
    end = Math.max(end, one.to)
  }
  return groups
}

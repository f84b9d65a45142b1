import { compareTexts } from '@fendles/core/values/compareTexts'

/** A stretch of the day that something takes on the hour grid, in minutes. */
export type Stretch = { id: string; from: number; to: number }

export type Lane = {
  /** From 0 on. */
  lane: number
  /** How many there are side by side where this one stands. */
  lanes: number
}

/** What overlaps goes side by side; whoever comes later takes the first lane that is free again. */
export function placeInLanes<S extends Stretch>(stretches: readonly S[]): (S & Lane)[] {
  const byStart = stretches.toSorted((a, b) => a.from - b.from || compareTexts(a.id, b.id))
  return overlappingGroups(byStart).flatMap((group) => {
    // Until when each lane is taken.
    const ends: number[] = []
    const placed = group.map((one) => {
      const free = ends.findIndex((end) => end <= one.from)
      const lane = free === -1 ? ends.length : free
      ends[lane] = one.to
      return { ...one, lane }
    })
    return placed.map((one) => ({ ...one, lanes: ends.length }))
  })
}

/** Those that overlap, be it by way of others, share the width. */
function overlappingGroups<S extends Stretch>(byStart: readonly S[]): S[][] {
  const groups: S[][] = []
  let end = Number.NEGATIVE_INFINITY
  for (const one of byStart) {
    if (one.from >= end) groups.push([])
    groups.at(-1)?.push(one)
    end = Math.max(end, one.to)
  }
  return groups
}

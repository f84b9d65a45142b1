// Nothing uses this yet.

import type { ThemeMode } from '../palettes'
import { eventDotColour, fendleEventColour } from './eventColours'
import type { FendlePigment } from './fendleColour'
import { stationPaint } from './stationPaint'

type FendleNode = { id: string; name: string; parentId: string | null }

type FendleLookup = {
  nameOf(id: string): string | null
  exists(id: string): boolean
  /** The colour of the dot for events on this fendle. */
  dotOf(id: string): string | null
  tilePaint(id: string): { fill: string; ink: string } | null
}

/** A fendle's colours come from its top-level fendle. */
export function fendleLookup(
  fendles: readonly FendleNode[],
  pigmentOfTop: ReadonlyMap<string, FendlePigment | null>,
  theme: { mode: ThemeMode },
): FendleLookup {
  const byId = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  const pigmentOf = (id: string) => pigmentOfTop.get(topOf(id, byId)) ?? null
  return {
    nameOf: (id) => byId.get(id)?.name ?? null,
    exists: (id) => byId.has(id),
    dotOf: (id) => eventDotColour(theme.mode, fendleEventColour(pigmentOf(id))),
    tilePaint: (id) => {
      const pigment = pigmentOf(id)
      if (pigment === null) return null
      const { fill, fillInk } = stationPaint(theme, pigment.station)
      return { fill, ink: fillInk }
    },
  }
}

/** Stops at a missing parent, or if the parents form a loop. */
function topOf(id: string, byId: ReadonlyMap<string, FendleNode>): string {
  const passed = new Set<string>()
  let top = id
  while (!passed.has(top)) {
    passed.add(top)
    const parent = byId.get(top)?.parentId
    if (!parent || !byId.has(parent)) return top
    top = parent
  }
  return top
}

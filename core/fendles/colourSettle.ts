import type { FendleId } from '../ids/recordId'
import { compareTexts } from '../values/compareTexts'
import { FENDLE_STATION_PIGMENTS, readStoredFendleColour } from './colour'
import { FENDLE_STATIONS, type FendleStation } from './stations'

type ColouredFendle = { color: string | null }
export type TopFendle = ColouredFendle & { id: FendleId; name: string; count: number }
export type PlannedColour = { id: FendleId; color: string }

/**
 * Chooses colours for top-level fendles that have none. Each gets one of the twelve stations (named hues) that is still
 * free, starting with the fendle that has the most notes. When all are used, the rest stay without a colour.
 */
export function planMissingColours(tops: readonly TopFendle[]): PlannedColour[] {
  const claimed = usedStations(tops)
  const free = FENDLE_STATIONS.filter((station) => !claimed.has(station))
  return tops
    .filter((top) => top.color === null)
    .sort((a, b) => b.count - a.count || compareTexts(a.name, b.name) || compareTexts(a.id, b.id))
    .flatMap(({ id }, index) => {
      const station = free[index]
      return station === undefined ? [] : { id, color: FENDLE_STATION_PIGMENTS[station] }
    })
}

export function withNoteCounts(
  roots: readonly Omit<TopFendle, 'count'>[],
  counts: ReadonlyMap<string, number>,
): TopFendle[] {
  return roots.map(({ id, name, color }) => ({ id, name, color, count: counts.get(id) ?? 0 }))
}

export function coloursAfterPlan(
  tops: readonly { id: string; color: string | null }[],
  planned: readonly PlannedColour[],
): Map<string, string | null> {
  return new Map<string, string | null>([...tops, ...planned].map(({ id, color }) => [id, color]))
}

export function usedStations(fendles: readonly ColouredFendle[]): Set<FendleStation> {
  const readings = fendles.map(({ color }) => readStoredFendleColour(color))
  return new Set(readings.flatMap((read) => (read.kind === 'colour' ? read.paint.station : [])))
}

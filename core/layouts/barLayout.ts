import { z } from 'zod'
import {
  APP_DESTINATION_IDS,
  type BarDestination,
  type DestinationFacts,
  destinationAvailable,
  destinationFromKey,
  destinationKey,
  FENDLES_DESTINATION,
  FENDLES_KEY,
  SECTION_IDS,
} from './barDestination'

export type BarLayout = {
  showNames: boolean
  destinations: readonly BarEntry[]
  /** Written by a newer version of the app. This version mustn't change it. */
  readOnly?: boolean
}

/** Unknown destinations from other versions are kept as stored. */
export type BarEntry = BarDestination | { kind: 'unknown'; stored: unknown }

export const BAR_CAPACITY = 5

const VERSION = 1

export function defaultBottomBar(): BarLayout {
  const ids = ['home', 'tasks', 'fendles', 'calendar', 'map'] as const
  return { showNames: false, destinations: ids.map((id) => ({ kind: 'app', id })) }
}

const storedBarSchema = z.object({
  version: z.int(),
  showNames: z.boolean(),
  places: z.array(z.unknown()),
})

const storedDestinationSchema = z.object({
  kind: z.string(),
  id: z.string(),
  name: z.string().optional(),
  icon: z.string().optional(),
})

export function readBarLayout(value: unknown): BarLayout {
  const stored = storedBarSchema.safeParse(value)
  if (!stored.success) return defaultBottomBar()
  const { version, showNames, places: destinations } = stored.data
  return { showNames, destinations: destinations.map(readEntry), readOnly: version > VERSION }
}

function readEntry(stored: unknown): BarEntry {
  const destination = storedDestinationSchema.safeParse(stored).data
  const known = destination && destinationFromKey(`${destination.kind}:${destination.id}`)
  return known ? { ...destination, ...known } : { kind: 'unknown', stored }
}

export function storedBarLayout({ showNames, destinations }: BarLayout): Record<string, unknown> {
  const entries = destinations.map((entry) => (entry.kind === 'unknown' ? entry.stored : entry))
  return { version: VERSION, showNames, places: entries }
}

export function isKnownDestination(entry: BarEntry): entry is BarDestination {
  return entry.kind !== 'unknown'
}

/** The destinations that the bar shows. The list of fendles is always one of them. */
export function drawnBar({ destinations }: BarLayout, facts: DestinationFacts): BarDestination[] {
  const byKey = new Map<string, BarDestination>()
  for (const destination of destinations.filter(isKnownDestination)) {
    const key = destinationKey(destination)
    if (destinationAvailable(destination, facts) && !byKey.has(key)) byKey.set(key, destination)
  }
  const fendles = byKey.get(FENDLES_KEY) ?? FENDLES_DESTINATION
  const all = [...byKey.set(FENDLES_KEY, fendles).values()]
  const first = all.slice(0, BAR_CAPACITY)
  return first.includes(fendles) ? first : [...first.slice(0, -1), fendles]
}

export function destinationsNotInBar(layout: BarLayout, facts: DestinationFacts): BarDestination[] {
  const drawn = new Set(drawnBar(layout, facts).map(destinationKey))
  const offered: BarDestination[] = [
    ...SECTION_IDS.map((id) => ({ kind: 'section', id }) as const),
    ...APP_DESTINATION_IDS.map((id) => ({ kind: 'app', id }) as const),
  ]
  return offered.filter(
    (destination) =>
      destinationAvailable(destination, facts) && !drawn.has(destinationKey(destination)),
  )
}

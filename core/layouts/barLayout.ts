import { z } from 'zod'
import {
  APP_PLACE_IDS,
  type BarPlace,
  FENDLES_KEY,
  FENDLES_PLACE,
  type PlaceFacts,
  placeAvailable,
  placeFromKey,
  placeKey,
  SECTION_IDS,
} from './barPlace'

/** What the person wants in the bottom bar, in its order. */
export type BarLayout = {
  showNames: boolean
  places: readonly BarEntry[]
  /** A newer version of the app made it, which this one could only damage. */
  readOnly?: boolean
}

/** Another version's places are kept as they were stored. */
export type BarEntry = BarPlace | { kind: 'unknown'; stored: unknown }

/** The most places in the bar. */
export const BAR_CAPACITY = 5

const VERSION = 1

export function defaultBottomBar(): BarLayout {
  const ids = ['home', 'tasks', 'fendles', 'calendar', 'map'] as const
  return { showNames: false, places: ids.map((id) => ({ kind: 'app', id })) }
}

const storedBarSchema = z.object({
  version: z.int(),
  showNames: z.boolean(),
  places: z.array(z.unknown()),
})

const storedPlaceSchema = z.object({
  kind: z.string(),
  id: z.string(),
  name: z.string().optional(),
  icon: z.string().optional(),
})

/** Reads what the account holds. Where that is no layout, the bar is as at first. */
export function readBarLayout(value: unknown): BarLayout {
  const stored = storedBarSchema.safeParse(value)
  if (!stored.success) return defaultBottomBar()
  const { version, showNames, places } = stored.data
  return { showNames, places: places.map(readEntry), readOnly: version > VERSION }
}

function readEntry(stored: unknown): BarEntry {
  const place = storedPlaceSchema.safeParse(stored).data
  const known = place && placeFromKey(`${place.kind}:${place.id}`)
  return known ? { ...place, ...known } : { kind: 'unknown', stored }
}

/** What the account is to hold. */
export function storedBarLayout({ showNames, places }: BarLayout): Record<string, unknown> {
  const entries = places.map((entry) => (entry.kind === 'unknown' ? entry.stored : entry))
  return { version: VERSION, showNames, places: entries }
}

export function isKnownPlace(entry: BarEntry): entry is BarPlace {
  return entry.kind !== 'unknown'
}

/** The places to show. The fendles are always among them. */
export function drawnBar({ places }: BarLayout, facts: PlaceFacts): BarPlace[] {
  const byKey = new Map<string, BarPlace>()
  for (const place of places.filter(isKnownPlace)) {
    const key = placeKey(place)
    if (placeAvailable(place, facts) && !byKey.has(key)) byKey.set(key, place)
  }
  const fendles = byKey.get(FENDLES_KEY) ?? FENDLES_PLACE
  const all = [...byKey.set(FENDLES_KEY, fendles).values()]
  const first = all.slice(0, BAR_CAPACITY)
  return first.includes(fendles) ? first : [...first.slice(0, -1), fendles]
}

/** The lists and screens that can still be added. */
export function placesNotInBar(layout: BarLayout, facts: PlaceFacts): BarPlace[] {
  const drawn = new Set(drawnBar(layout, facts).map(placeKey))
  const offered: BarPlace[] = [
    ...SECTION_IDS.map((id) => ({ kind: 'section', id }) as const),
    ...APP_PLACE_IDS.map((id) => ({ kind: 'app', id }) as const),
  ]
  return offered.filter((place) => placeAvailable(place, facts) && !drawn.has(placeKey(place)))
}

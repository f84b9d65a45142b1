import {
  BAR_CAPACITY,
  type BarEntry,
  type BarLayout,
  defaultBottomBar,
  isKnownPlace,
} from './barLayout'
import {
  type BarPlace,
  FENDLES_KEY,
  FENDLES_PLACE,
  type PlaceFacts,
  placeAvailable,
  placeExists,
  placeKey,
} from './barPlace'
import {
  insertAmong,
  type LayoutEdit,
  type LayoutRefusal,
  placeWithin,
  refused,
} from './layoutEdit'

type BarEdit = LayoutEdit<BarLayout>

export function addPlace(layout: BarLayout, place: BarPlace, facts: PlaceFacts): BarEdit {
  return editPlaces(layout, facts, (places) => {
    const keys = keysOf(places)
    if (keys.has(placeKey(place))) return 'already-in'
    if (keys.add(FENDLES_KEY).size >= BAR_CAPACITY) return 'full'
    if (!placeAvailable(place, facts)) return 'unavailable'
    return [...places, place]
  })
}

export function removePlace(layout: BarLayout, key: string, facts: PlaceFacts): BarEdit {
  return editPlaces(layout, facts, (places) => {
    if (key === FENDLES_KEY) return 'fixed'
    if (!keysOf(places).has(key)) return 'not-in'
    return places.filter((entry) => !hasKey(entry, key))
  })
}

export function replacePlace(
  layout: BarLayout,
  { key, place }: { key: string; place: BarPlace },
  facts: PlaceFacts,
): BarEdit {
  return editPlaces(layout, facts, (places) => {
    if (key === FENDLES_KEY) return 'fixed'
    const keys = keysOf(places)
    if (!keys.has(key)) return 'not-in'
    if (placeKey(place) !== key && keys.has(placeKey(place))) return 'already-in'
    if (!placeAvailable(place, facts)) return 'unavailable'
    return withFirst(places, key, () => place)
  })
}

/** An empty name brings the usual one back. */
export function renamePlace(
  layout: BarLayout,
  { key, name }: { key: string; name: string },
  facts: PlaceFacts,
): BarEdit {
  return setLook(layout, { key, field: 'name', text: name }, facts)
}

export function setPlaceIcon(
  layout: BarLayout,
  { key, icon }: { key: string; icon: string },
  facts: PlaceFacts,
): BarEdit {
  return setLook(layout, { key, field: 'icon', text: icon }, facts)
}

type Look = { key: string; field: 'name' | 'icon'; text: string }

function setLook(layout: BarLayout, { key, field, text }: Look, facts: PlaceFacts): BarEdit {
  return editPlaces(layout, facts, (places) => {
    if (!keysOf(places).has(key)) return 'not-in'
    return withFirst(places, key, (place) => ({ ...place, [field]: text.trim() || undefined }))
  })
}

/** Moves a place to an index, or past the next place that shows. At the end it stays. */
export function movePlace(
  layout: BarLayout,
  { key, to }: { key: string; to: number | 'left' | 'right' },
  facts: PlaceFacts,
): BarEdit {
  return editPlaces(layout, facts, (places) => {
    const known = places.filter(isKnownPlace)
    const from = known.findIndex((place) => hasKey(place, key))
    const place = known[from]
    if (place === undefined) return 'not-in'
    const isSeen = (other: BarPlace) => placeAvailable(other, facts)
    const index =
      typeof to === 'number' ? placeWithin(to, known.length) : nextSeen(known, { from, to, isSeen })
    if (index === from) return places
    const others = places.filter((entry) => entry !== place)
    return insertAmong(others, place, { seen: others.filter(isKnownPlace), index })
  })
}

type Step = { from: number; to: 'left' | 'right'; isSeen(place: BarPlace): boolean }

function nextSeen(places: readonly BarPlace[], { from, to, isSeen }: Step): number {
  const step = to === 'left' ? -1 : 1
  for (let index = from + step; ; index += step) {
    const place = places[index]
    if (place === undefined) return from
    if (isSeen(place)) return index
  }
}

export function setShowNames(layout: BarLayout, showNames: boolean, facts: PlaceFacts): BarEdit {
  if (layout.readOnly) return refused('read-only')
  return { ok: true, layout: { showNames, places: stillThere(layout, facts) } }
}

export function resetBar(layout: BarLayout): BarEdit {
  return layout.readOnly ? refused('read-only') : { ok: true, layout: defaultBottomBar() }
}

/** Every edit also drops what no longer exists. */
function editPlaces(
  layout: BarLayout,
  facts: PlaceFacts,
  edit: (places: readonly BarEntry[]) => readonly BarEntry[] | LayoutRefusal,
): BarEdit {
  if (layout.readOnly) return refused('read-only')
  const places = edit(stillThere(layout, facts))
  if (typeof places === 'string') return refused(places)
  const hasFendles = keysOf(places).has(FENDLES_KEY)
  return {
    ok: true,
    layout: {
      showNames: layout.showNames,
      places: hasFendles ? places : [...places, FENDLES_PLACE],
    },
  }
}

function stillThere({ places }: BarLayout, facts: PlaceFacts): readonly BarEntry[] {
  return places.filter((entry) => !isKnownPlace(entry) || placeExists(entry, facts))
}

function keysOf(places: readonly BarEntry[]): Set<string> {
  return new Set(places.filter(isKnownPlace).map(placeKey))
}

function hasKey(entry: BarEntry, key: string): boolean {
  return isKnownPlace(entry) && placeKey(entry) === key
}

function withFirst(
  places: readonly BarEntry[],
  key: string,
  change: (place: BarPlace) => BarPlace,
): BarEntry[] {
  const first = places.findIndex((entry) => hasKey(entry, key))
  return places.map((entry, at) => (at === first && isKnownPlace(entry) ? change(entry) : entry))
}

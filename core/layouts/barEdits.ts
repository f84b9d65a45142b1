// Nothing uses this yet.

import {
  type BarDestination,
  type DestinationFacts,
  destinationAvailable,
  destinationExists,
  destinationKey,
  FENDLES_DESTINATION,
  FENDLES_KEY,
} from './barDestination'
import {
  BAR_CAPACITY,
  type BarEntry,
  type BarLayout,
  defaultBottomBar,
  isKnownDestination,
} from './barLayout'
import {
  indexWithin,
  insertAmong,
  type LayoutEdit,
  type LayoutRefusal,
  refused,
} from './layoutEdit'

type BarEdit = LayoutEdit<BarLayout>

export function addDestination(
  layout: BarLayout,
  destination: BarDestination,
  facts: DestinationFacts,
): BarEdit {
  return editDestinations(layout, facts, (destinations) => {
    const keys = keysOf(destinations)
    if (keys.has(destinationKey(destination))) return 'already-in'
    if (keys.add(FENDLES_KEY).size >= BAR_CAPACITY) return 'full'
    if (!destinationAvailable(destination, facts)) return 'unavailable'
    return [...destinations, destination]
  })
}

export function removeDestination(
  layout: BarLayout,
  key: string,
  facts: DestinationFacts,
): BarEdit {
  return editDestinations(layout, facts, (destinations) => {
    if (key === FENDLES_KEY) return 'fixed'
    if (!keysOf(destinations).has(key)) return 'not-in'
    return destinations.filter((entry) => !hasKey(entry, key))
  })
}

export function replaceDestination(
  layout: BarLayout,
  { key, destination }: { key: string; destination: BarDestination },
  facts: DestinationFacts,
): BarEdit {
  return editDestinations(layout, facts, (destinations) => {
    if (key === FENDLES_KEY) return 'fixed'
    const keys = keysOf(destinations)
    if (!keys.has(key)) return 'not-in'
    if (destinationKey(destination) !== key && keys.has(destinationKey(destination)))
      return 'already-in'
    if (!destinationAvailable(destination, facts)) return 'unavailable'
    return changeFirstWithKey(destinations, key, () => destination)
  })
}

/** An empty name restores the default one. */
export function renameDestination(
  layout: BarLayout,
  { key, name }: { key: string; name: string },
  facts: DestinationFacts,
): BarEdit {
  return setField(layout, { key, field: 'name', text: name }, facts)
}

export function setDestinationIcon(
  layout: BarLayout,
  { key, icon }: { key: string; icon: string },
  facts: DestinationFacts,
): BarEdit {
  return setField(layout, { key, field: 'icon', text: icon }, facts)
}

type FieldEdit = { key: string; field: 'name' | 'icon'; text: string }

function setField(
  layout: BarLayout,
  { key, field, text }: FieldEdit,
  facts: DestinationFacts,
): BarEdit {
  return editDestinations(layout, facts, (destinations) => {
    if (!keysOf(destinations).has(key)) return 'not-in'
    return changeFirstWithKey(destinations, key, (destination) => ({
      ...destination,
      [field]: text.trim() || undefined,
    }))
  })
}

/** Moves a destination to an index, or past the next visible destination on its left or right. */
export function moveDestination(
  layout: BarLayout,
  { key, to }: { key: string; to: number | 'left' | 'right' },
  facts: DestinationFacts,
): BarEdit {
  return editDestinations(layout, facts, (destinations) => {
    const known = destinations.filter(isKnownDestination)
    const from = known.findIndex((destination) => hasKey(destination, key))
    const destination = known[from]
    if (destination === undefined) return 'not-in'
    const isVisible = (other: BarDestination) => destinationAvailable(other, facts)
    const index =
      typeof to === 'number'
        ? indexWithin(to, known.length)
        : nextVisible(known, { from, to, isVisible })
    if (index === from) return destinations
    const others = destinations.filter((entry) => entry !== destination)
    return insertAmong(others, destination, { known: others.filter(isKnownDestination), index })
  })
}

type Step = { from: number; to: 'left' | 'right'; isVisible(destination: BarDestination): boolean }

function nextVisible(
  destinations: readonly BarDestination[],
  { from, to, isVisible }: Step,
): number {
  const step = to === 'left' ? -1 : 1
  for (let index = from + step; ; index += step) {
    const destination = destinations[index]
    if (destination === undefined) return from
    if (isVisible(destination)) return index
  }
}

export function setShowNames(
  layout: BarLayout,
  showNames: boolean,
  facts: DestinationFacts,
): BarEdit {
  if (layout.readOnly) return refused('read-only')
  return { ok: true, layout: { showNames, destinations: stillThere(layout, facts) } }
}

export function resetBar(layout: BarLayout): BarEdit {
  return layout.readOnly ? refused('read-only') : { ok: true, layout: defaultBottomBar() }
}

/** Also removes destinations that no longer exist, and adds the list of fendles if it is missing. */
function editDestinations(
  layout: BarLayout,
  facts: DestinationFacts,
  edit: (destinations: readonly BarEntry[]) => readonly BarEntry[] | LayoutRefusal,
): BarEdit {
  if (layout.readOnly) return refused('read-only')
  const destinations = edit(stillThere(layout, facts))
  if (typeof destinations === 'string') return refused(destinations)
  const hasFendles = keysOf(destinations).has(FENDLES_KEY)
  return {
    ok: true,
    layout: {
      showNames: layout.showNames,
      destinations: hasFendles ? destinations : [...destinations, FENDLES_DESTINATION],
    },
  }
}

function stillThere({ destinations }: BarLayout, facts: DestinationFacts): readonly BarEntry[] {
  return destinations.filter(
    (entry) => !isKnownDestination(entry) || destinationExists(entry, facts),
  )
}

function keysOf(destinations: readonly BarEntry[]): Set<string> {
  return new Set(destinations.filter(isKnownDestination).map(destinationKey))
}

function hasKey(entry: BarEntry, key: string): boolean {
  return isKnownDestination(entry) && destinationKey(entry) === key
}

function changeFirstWithKey(
  destinations: readonly BarEntry[],
  key: string,
  change: (destination: BarDestination) => BarDestination,
): BarEntry[] {
  const first = destinations.findIndex((entry) => hasKey(entry, key))
  return destinations.map((entry, index) =>
    index === first && isKnownDestination(entry) ? change(entry) : entry,
  )
}

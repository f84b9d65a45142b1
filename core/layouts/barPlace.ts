/** Something the bottom bar leads to. */
export type BarPlace = {
  kind: PlaceKind
  id: string
  /** The person's own, in place of its usual ones. */
  name?: string
  icon?: string
}

const PLACE_KINDS = ['app', 'section', 'fendle', 'note', 'smart-fendle'] as const

type PlaceKind = (typeof PLACE_KINDS)[number]

export const APP_PLACE_IDS = [
  'home',
  'tasks',
  'fendles',
  'calendar',
  'map',
  'ask',
  'search',
  'shopping',
  'catch-up',
  'unfiled',
  'shared-with-me',
  'done',
  'archive',
  'deleted',
] as const

/** The lists that the library is made of. */
export const SECTION_IDS = [
  'all',
  'notes',
  'places',
  'articles',
  'recipes',
  'movies',
  'books',
  'products',
  'files',
  'websites',
  'events',
  'podcasts',
  'tasks',
] as const

/** Always in the bar: everything else can be reached from there. */
export const FENDLES_PLACE: BarPlace = { kind: 'app', id: 'fendles' }
export const FENDLES_KEY = placeKey(FENDLES_PLACE)

/** What there is now. Null where that isn't known, which counts as everything. */
export type PlaceFacts = {
  fendles: ReadonlySet<string> | null
  notes: ReadonlySet<string> | null
  smartFendles: ReadonlySet<string> | null
  /** Screens can be switched off. Their places then wait in the bar, unseen. */
  appPlacesOn: ReadonlySet<string> | null
}

export const OPEN_WORLD: PlaceFacts = {
  fendles: null,
  notes: null,
  smartFendles: null,
  appPlacesOn: null,
}

export function placeKey({ kind, id }: Pick<BarPlace, 'kind' | 'id'>): string {
  return `${kind}:${id}`
}

/** Null for what this version of the app doesn't know. */
export function placeFromKey(key: string): BarPlace | null {
  const colon = key.indexOf(':')
  const kind = PLACE_KINDS.find((known) => known === key.slice(0, Math.max(colon, 0)))
  const id = key.slice(colon + 1)
  if (kind === undefined || id === '') return null
  return isKnownId(kind, id) ? { kind, id } : null
}

function isKnownId(kind: PlaceKind, id: string): boolean {
  if (kind === 'app') return APP_PLACE_IDS.some((known) => known === id)
  if (kind === 'section') return SECTION_IDS.some((known) => known === id)
  return true
}

export function placeExists({ kind, id }: BarPlace, facts: PlaceFacts): boolean {
  switch (kind) {
    case 'fendle':
      return facts.fendles?.has(id) ?? true
    case 'note':
      return facts.notes?.has(id) ?? true
    case 'smart-fendle':
      return facts.smartFendles?.has(id) ?? true
    default:
      return true
  }
}

/** Whether the place can be shown now. */
export function placeAvailable(place: BarPlace, facts: PlaceFacts): boolean {
  if (place.kind !== 'app' || place.id === FENDLES_PLACE.id) return placeExists(place, facts)
  return facts.appPlacesOn?.has(place.id) ?? true
}

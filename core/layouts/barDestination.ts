/** A page that the bottom bar links to. */
export type BarDestination = {
  kind: DestinationKind
  id: string
  /** A name chosen by the person. */
  name?: string
  icon?: string
}

const DESTINATION_KINDS = ['app', 'section', 'fendle', 'note', 'smart-fendle'] as const

type DestinationKind = (typeof DESTINATION_KINDS)[number]

export const APP_DESTINATION_IDS = [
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

/** The lists of the library. */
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

/** Can't be removed from the bar. */
export const FENDLES_DESTINATION: BarDestination = { kind: 'app', id: 'fendles' }
export const FENDLES_KEY = destinationKey(FENDLES_DESTINATION)

/** The ids of the destinations that exist, by kind. If a kind is null, all its destinations are shown. */
export type DestinationFacts = {
  fendles: ReadonlySet<string> | null
  notes: ReadonlySet<string> | null
  smartFendles: ReadonlySet<string> | null
  /** The `app` destinations to show. The others stay in the bar's layout but are hidden. */
  appDestinationsOn: ReadonlySet<string> | null
}

export const NO_DESTINATION_FACTS: DestinationFacts = {
  fendles: null,
  notes: null,
  smartFendles: null,
  appDestinationsOn: null,
}

export function destinationKey({ kind, id }: Pick<BarDestination, 'kind' | 'id'>): string {
  return `${kind}:${id}`
}

/** Null for destinations that this version of the app doesn't know. */
export function destinationFromKey(key: string): BarDestination | null {
  const colon = key.indexOf(':')
  const kind = DESTINATION_KINDS.find((known) => known === key.slice(0, Math.max(colon, 0)))
  const id = key.slice(colon + 1)
  if (kind === undefined || id === '') return null
  return isKnownId(kind, id) ? { kind, id } : null
}

function isKnownId(kind: DestinationKind, id: string): boolean {
  if (kind === 'app') return APP_DESTINATION_IDS.some((known) => known === id)
  if (kind === 'section') return SECTION_IDS.some((known) => known === id)
  return true
}

export function destinationExists({ kind, id }: BarDestination, facts: DestinationFacts): boolean {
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

export function destinationAvailable(
  destination: BarDestination,
  facts: DestinationFacts,
): boolean {
  if (destination.kind !== 'app' || destination.id === FENDLES_DESTINATION.id)
    return destinationExists(destination, facts)
  return facts.appDestinationsOn?.has(destination.id) ?? true
}

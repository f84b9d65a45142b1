import { shiftDay } from '../dates/dayKeys'
import { dayKeyInZone, type Instant, isDayKey, zonedDayRangeUtc } from '../dates/zones'
import type { ThingKind } from '../things/thingKinds'

export type SearchSource = keyof typeof SEARCH_SOURCES

/** What people choose in the filter sheet. */
export type SearchFilters = {
  kinds: ThingKind[]
  content?: SearchSource
  date: SavedDate
  /** The days of a custom range. */
  startDay?: string
  endDay?: string
  includeArchived: boolean
}

type SavedDate = 'any' | 'today' | 'week' | 'month' | 'custom'

/** The kinds that notes are found by, in the order in which the sheet lists them. */
export const SEARCH_NOTE_TYPES = {
  recipe: 'Recipes',
  book: 'Books',
  article_paper: 'Articles and papers',
  movie_tv: 'Films and shows',
  podcast: 'Podcasts',
  place: 'Places',
  product: 'Products',
  event: 'Events',
  website: 'Websites',
  person: 'People',
  org: 'Organisations',
  topic: 'Topics',
  other: 'Other',
} satisfies Record<Exclude<ThingKind, 'task'>, string>

export const SEARCH_SOURCES = {
  photos: 'Pictures',
  videos: 'Videos',
  audio: 'Audio',
  recordings: 'Voice recordings',
  files: 'Files',
  links: 'Links',
}

/** How many days before today the choice begins. */
const DAYS_BACK = { today: 0, week: 6, month: 29 }

export function emptySearchFilters(): SearchFilters {
  return { kinds: [], date: 'any', includeArchived: false }
}

export function extraSearchFiltersActive(filters: SearchFilters): boolean {
  const { kinds, content, date, includeArchived } = filters
  return kinds.length > 0 || content !== undefined || date !== 'any' || includeArchived
}

/** From which moment up to which the notes were saved; null for a range that isn't one. */
export function savedDateBounds(
  { date, startDay, endDay }: SearchFilters,
  now: Instant,
  zone: string,
): { savedAfter?: string; savedBefore?: string } | null {
  if (date === 'any') return {}
  const today = dayKeyInZone(now, zone)
  const first = date === 'custom' ? startDay : shiftDay(today, -DAYS_BACK[date])
  const last = date === 'custom' ? endDay : today
  if (!isDayKey(first) || !isDayKey(last) || last < first) return null
  return {
    savedAfter: zonedDayRangeUtc(first, zone).start,
    savedBefore: zonedDayRangeUtc(last, zone).end,
  }
}

export function savedDateLabel({ date, startDay, endDay }: SearchFilters): string {
  switch (date) {
    case 'any':
      return 'Any time'
    case 'today':
      return 'Today'
    case 'week':
      return 'Last 7 days'
    case 'month':
      return 'Last 30 days'
    case 'custom':
      return `${startDay ?? 'Start'} – ${endDay ?? 'End'}`
  }
}

import { isDayKey, shiftDay } from '../dates/dayKeys'
import { dayKeyInZone, type Instant, zonedDayRangeUtc } from '../dates/zones'
import type { ThingKind } from '../things/thingKinds'

export type SearchSource = keyof typeof SEARCH_SOURCES

/** A kind of thing, or a saved video, which isn't a thing. */
export type SearchNoteType = ThingKind | 'video'

export type SearchFilterChoices = {
  kinds: SearchNoteType[]
  content?: SearchSource
  date: SavedDate
  /** Only used for a custom range. */
  startDay?: string
  endDay?: string
  includeArchived: boolean
}

type SavedDate = 'any' | 'today' | 'week' | 'month' | 'custom'

/** In the order shown in the filter sheet. */
export const SEARCH_NOTE_TYPES = {
  recipe: 'Recipes',
  book: 'Books',
  article_paper: 'Articles and papers',
  movie_tv: 'Films and shows',
  podcast: 'Podcasts',
  video: 'Videos',
  place: 'Places',
  product: 'Products',
  event: 'Events',
  website: 'Websites',
  person: 'People',
  org: 'Organisations',
  topic: 'Topics',
  other: 'Other',
} satisfies Record<Exclude<SearchNoteType, 'task'>, string>

export const SEARCH_SOURCES = {
  photos: 'Pictures',
  videos: 'Videos',
  audio: 'Audio',
  recordings: 'Voice recordings',
  files: 'Files',
  links: 'Links',
}

const DAYS_BACK = { today: 0, week: 6, month: 29 }

export function emptySearchFilters(): SearchFilterChoices {
  return { kinds: [], date: 'any', includeArchived: false }
}

export function extraSearchFiltersActive(filters: SearchFilterChoices): boolean {
  const { kinds, content, date, includeArchived } = filters
  return kinds.length > 0 || content !== undefined || date !== 'any' || includeArchived
}

/** Null for an invalid custom range. */
export function savedDateBounds(
  { date, startDay, endDay }: SearchFilterChoices,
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

export function savedDateLabel({ date, startDay, endDay }: SearchFilterChoices): string {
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

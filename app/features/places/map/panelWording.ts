import { count } from '@fendles/core/wording/count'
import type { MapEntry } from './mapEntry'

/** "4 places and 1 note in this area" */
export function areaLine(entries: readonly MapEntry[]): string {
  const { places, notes } = splitEntries(entries)
  if (entries.length === 0) return 'Nothing in this area'
  const parts = [
    ...(places.length > 0 ? [count(places.length, 'place')] : []),
    ...(notes.length > 0 ? [count(notes.length, 'note')] : []),
  ]
  return `${parts.join(' and ')} in this area`
}

export const UNREAD_LINE = 'Couldn’t read your places'

export function splitEntries(entries: readonly MapEntry[]) {
  return {
    places: entries.filter(({ kind }) => kind === 'place'),
    notes: entries.filter(({ kind }) => kind === 'note'),
  }
}

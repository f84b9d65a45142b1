import { count } from '@fendles/core/wording/count'
import type { MapEntry } from './mapEntry'

export function areaLine(entries: readonly MapEntry[]): string {
  return entries.length === 0 ? 'Nothing in this area' : `${entriesLine(entries)} in this area`
}

export function entriesLine(entries: readonly MapEntry[]): string {
  const { places, notes } = splitEntries(entries)
  const parts = [
    ...(places.length > 0 ? [count(places.length, 'place')] : []),
    ...(notes.length > 0 ? [count(notes.length, 'note')] : []),
  ]
  return parts.join(' and ')
}

export const UNREAD_LINE = 'Couldn’t read your places'

export function splitEntries(entries: readonly MapEntry[]) {
  return {
    places: entries.filter(({ kind }) => kind === 'place'),
    notes: entries.filter(({ kind }) => kind === 'note'),
  }
}

import type { AccountId } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { readClientState } from '../database/clientState'
import type { LibraryDatabase } from '../database/port'
import { deviceFactRead } from '../reads/deviceFact'
import { changeDeviceState } from '../writes/deviceState'

/** The name in `client_state`, which isn't synced. */
const NAME = 'recent_searches'
const MAX_RECENT_SEARCHES = 20

const searchesSchema = z.array(z.string())

export type RecentSearchChange = { submit: string } | { remove: string } | { clear: true }

export const recentSearchesRead = () => deviceFactRead(NAME)

/** Newest first. */
export function parseRecentSearches([row]: readonly { value: string }[]): string[] {
  return row ? searchesSchema.parse(JSON.parse(row.value)).slice(0, MAX_RECENT_SEARCHES) : []
}

export function changeRecentSearches(
  db: LibraryDatabase,
  userId: AccountId,
  change: RecentSearchChange,
): Promise<void> {
  return changeDeviceState(db, userId, async (state) => {
    // Don't read the stored searches first, so that clearing works even if they are unreadable.
    if ('clear' in change) return state.remove(NAME)
    const value = await readClientState(state, NAME)
    const searches = parseRecentSearches(value === null ? [] : [{ value }])
    await state.set(NAME, JSON.stringify(changed(searches, change)))
  })
}

function changed(
  searches: string[],
  change: Exclude<RecentSearchChange, { clear: true }>,
): string[] {
  if ('remove' in change) return searches.filter((search) => search !== change.remove)
  const query = change.submit.trim()
  if (query === '') return searches
  const isOther = (search: string) => search.toLowerCase() !== query.toLowerCase()
  return [query, ...searches.filter(isOther)].slice(0, MAX_RECENT_SEARCHES)
}

import { z } from 'zod'
import { readLibraryFact } from '../database/libraryFactTable'
import { libraryFactRead } from '../reads/libraryFactReads'
import { type ChangeableLibrary, changeLibraryFacts } from '../writes/changeLibraryFacts'

const NAME = 'recent_searches'
const MAX_RECENT_SEARCHES = 20

const searchesSchema = z.array(z.string())

export type RecentSearchChange = { submit: string } | { remove: string } | { clear: true }

export const recentSearchesRead = () => libraryFactRead(NAME)

/** Newest first. */
export function parseRecentSearches([row]: readonly { value: string }[]): string[] {
  return row ? searchesSchema.parse(JSON.parse(row.value)).slice(0, MAX_RECENT_SEARCHES) : []
}

export function changeRecentSearches(
  library: ChangeableLibrary,
  change: RecentSearchChange,
): Promise<void> {
  return changeLibraryFacts(library, async (facts) => {
    // Don't read the stored searches first, so that clearing works even if they are unreadable.
    if ('clear' in change) return facts.set(NAME, null)
    const value = await readLibraryFact(facts, NAME)
    const searches = parseRecentSearches(value === null ? [] : [{ value }])
    await facts.set(NAME, JSON.stringify(changed(searches, change)))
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

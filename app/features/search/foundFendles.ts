import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { viewOfSearch } from '@fendles/core/fendles/fendleRows'
import { fendlePathLabel } from '@fendles/core/fendles/fendleTree'
import { type SearchQuestion, searchFilterKey } from '@fendles/core/search/searchQuestion'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { useFendleSharing } from '../../parts/sharing/useFendleSharing'

export type FendleHit = Pick<AnyFendle, 'id'> & {
  /** With the fendle that contains it: "Home › Garden". */
  name: string
  /** Says who shares it, because theirs can have the same name. Null for a private fendle. */
  sharing: string | null
}

/** Fendles whose name contains the search text. None with a filter, because filters are about notes. */
export function useFoundFendles({ text, ...filter }: SearchQuestion): FendleHit[] {
  const { data: tree } = useEveryFendle()
  const sharingOf = useFendleSharing()
  const isFiltered = searchFilterKey({ ...filter, includeArchived: false }) !== NO_FILTER
  const search = isFiltered ? null : viewOfSearch(tree, text)
  if (!search) return []
  return [...tree.byId.values()]
    .filter(({ id }) => search.isFound(id))
    .map(({ id, name }) => ({
      id,
      name: fendlePathLabel(tree, id) ?? name,
      sharing: sharingOf(id)?.spokenLabel ?? null,
    }))
}

const NO_FILTER = searchFilterKey({})

import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { viewOfSearch } from '@fendles/core/fendles/fendleRows'
import { fendlePathLabel } from '@fendles/core/fendles/fendleTree'
import { rankOfName } from '@fendles/core/search/rankOfName'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { useFendleSharing } from '../../parts/sharing/useFendleSharing'

export type FendleHit = Pick<AnyFendle, 'id'> & {
  /** With the fendle that contains it: "Home › Garden". */
  name: string
  /** Says who shares it, because theirs can have the same name. Null for a private fendle. */
  sharing: string | null
}

/** Fendles whose name contains the search text, closest first. */
export function useFoundFendles(text: string): FendleHit[] {
  const { data: tree } = useEveryFendle()
  const sharingOf = useFendleSharing()
  const search = viewOfSearch(tree, text)
  if (!search) return []
  return [...tree.byId.values()]
    .filter(({ id }) => search.isFound(id))
    .sort((a, b) => rankOfName(a.name, text) - rankOfName(b.name, text))
    .map(({ id, name }) => ({
      id,
      name: fendlePathLabel(tree, id) ?? name,
      sharing: sharingOf(id)?.spokenLabel ?? null,
    }))
}

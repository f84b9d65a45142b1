import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { viewOfSearch } from '@fendles/core/fendles/fendleRows'
import { fendlePathLabel } from '@fendles/core/fendles/fendleTree'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { useFendleSharing } from '../../parts/sharing/useFendleSharing'

export type FendleHit = Pick<AnyFendle, 'id'> & {
  /** With the fendle that contains it: "Home › Garden". */
  name: string
  /** Says who shares it, because theirs can have the same name. Null for a private fendle. */
  sharing: string | null
}

/** Fendles whose name contains the search text. */
export function useFoundFendles(text: string): FendleHit[] {
  const { data: tree } = useEveryFendle()
  const sharingOf = useFendleSharing()
  const search = viewOfSearch(tree, text)
  if (!search) return []
  return [...tree.byId.values()]
    .filter(({ id }) => search.isFound(id))
    .map(({ id, name }) => ({
      id,
      name: fendlePathLabel(tree, id) ?? name,
      sharing: sharingOf(id)?.spokenLabel ?? null,
    }))
}

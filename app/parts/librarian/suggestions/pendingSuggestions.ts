import type { PendingFendle } from '@fendles/client/reads/notes/suggestions'
import { foldFendleName } from '@fendles/core/fendles/fendleNames'
import type { FendlePathNode } from '@fendles/core/fendles/fendlePaths'

/** Leaves out suggested fendles that already exist, and repeated names. */
export function pendingSuggestions(
  suggested: readonly PendingFendle[],
  fendles: Iterable<FendlePathNode>,
): PendingFendle[] {
  const placeOf = ({ name, parentId }: Pick<FendlePathNode, 'name' | 'parentId'>) =>
    `${parentId ?? ''}::${foldFendleName(name)}`
  const taken = new Set([...fendles].map(placeOf))
  const names = new Set<string>()
  return suggested.filter((suggestion) => {
    const name = foldFendleName(suggestion.name)
    if (taken.has(placeOf(suggestion)) || names.has(name)) return false
    names.add(name)
    return true
  })
}

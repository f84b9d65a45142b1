/** A filter that narrows a list. A fendle's `path` names the fendles from the top down to it. */
export type ActiveFilter =
  { dimension: 'fendle'; path: readonly string[] } | { dimension: string; label: string }

/** What a list says whose filters leave nothing. `kindLabel` is the plural of what it holds. */
export function emptyStateCopy(kindLabel: string, filters: readonly ActiveFilter[]) {
  const [only, ...others] = filters
  if (only && 'path' in only && others.length === 0)
    return { headline: `No ${kindLabel} in ${only.path.join(' / ')}`, subLine: null }
  return { headline: 'Nothing matches', subLine: filters.map(filterLabel).join(' · ') }
}

function filterLabel(filter: ActiveFilter): string {
  return 'path' in filter ? (filter.path.at(-1) ?? '') : filter.label
}

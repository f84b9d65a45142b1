/** The `path` of the fendle “Garden” is `['Home', 'Garden']` if it is inside “Home”. */
export type ActiveFilter =
  { dimension: 'fendle'; path: readonly string[] } | { dimension: string; label: string }

export function emptyStateCopy(kindLabel: string, filters: readonly ActiveFilter[]) {
  const [only, ...others] = filters
  if (only && 'path' in only && others.length === 0)
    return { headline: `No ${kindLabel} in ${only.path.join(' / ')}`, subLine: null }
  return { headline: 'Nothing matches', subLine: filters.map(filterLabel).join(' · ') }
}

function filterLabel(filter: ActiveFilter): string {
  return 'path' in filter ? (filter.path.at(-1) ?? '') : filter.label
}

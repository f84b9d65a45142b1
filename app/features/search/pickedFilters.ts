import {
  SEARCH_NOTE_TYPES,
  SEARCH_SOURCES,
  type SearchFilterChoices,
  savedDateLabel,
} from '@fendles/core/search/searchFilters'

type PickedFilter = { label: string; without: SearchFilterChoices }

export function pickedFilters(filters: SearchFilterChoices): PickedFilter[] {
  const { kinds, content, date, includeArchived } = filters
  const names: Partial<Record<string, string>> = SEARCH_NOTE_TYPES
  return [
    ...kinds.map((kind) => ({
      label: names[kind] ?? kind,
      without: { ...filters, kinds: kinds.filter((other) => other !== kind) },
    })),
    ...(content
      ? [{ label: SEARCH_SOURCES[content], without: { ...filters, content: undefined } }]
      : []),
    ...(date === 'any'
      ? []
      : [{ label: savedDateLabel(filters), without: { ...filters, date: 'any' as const } }]),
    ...(includeArchived
      ? [{ label: 'With archived', without: { ...filters, includeArchived: false } }]
      : []),
  ]
}

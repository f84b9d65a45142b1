import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { FilterSheet } from './FilterSheet'
import { pickCount, togglePick } from './filterRows'
import { filterSections } from './filterSections'
import type { ListFilters, ListRow } from './listTable'
import { SortSheet } from './SortSheet'
import type { List } from './useList'

/** If `field` is set, the filter sheet shows only that field. */
export type ListSheet = { kind: 'sort' } | { kind: 'filter'; field: string | null }

type Props<Row extends ListRow> = {
  list: List<Row>
  open: ListSheet | null
  onClose(): void
}

export function ListSheets<Row extends ListRow>({ list, open, onClose }: Props<Row>) {
  const { table, view, context, source, passing, change } = list
  const { filters } = view
  const isFiltering = open?.kind === 'filter'
  const onlyField = useLastValueWhileClosing(isFiltering, isFiltering ? open.field : null)
  const withoutShown = (all: ListFilters) => (onlyField === null ? {} : { ...all, [onlyField]: [] })
  const sections =
    isFiltering && source.canCount ? filterSections(source.data, { table, filters, context }) : []
  return (
    <>
      <FilterSheet
        visible={isFiltering}
        onClose={onClose}
        sections={sections.filter(({ id }) => (onlyField ?? id) === id)}
        noun={table.noun}
        resultCount={source.canCount ? passing.length : null}
        onToggle={(id, value) => {
          const field = table.fields.find((one) => one.id === id)
          if (field) change((latest) => ({ filters: togglePick(latest.filters, field, value) }))
        }}
        onReset={
          pickCount(filters) > pickCount(withoutShown(filters))
            ? () => change((latest) => ({ filters: withoutShown(latest.filters) }))
            : undefined
        }
      />
      <SortSheet
        visible={open?.kind === 'sort'}
        onClose={onClose}
        table={table}
        view={view}
        onChange={change}
      />
    </>
  )
}

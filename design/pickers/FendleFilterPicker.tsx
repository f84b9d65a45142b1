import type { FendleId } from '@fendles/core/ids/recordId'
import { useState } from 'react'
import { View } from 'react-native'
import { FendleFilterRow } from './FendleFilterRow'
import { FilterPickerSheet } from './FilterPickerSheet'
import { expandWhere, fendleFilterRows, type PickerRoot } from './fendleFilterRows'
import { NonFendleRow } from './NonFendleRow'
import { fendlePickerShowsAllRow, fendlePickerShowsSearch, noFendleMatchLine } from './pickerSearch'
import { useLastValueWhileClosing } from './useLastValueWhileClosing'

type Props = {
  visible: boolean
  onClose(): void
  roots: PickerRoot[]
  /** The caller closes the sheet. */
  onPick(id: FendleId): void
  title?: string
  countNoun?: { one: string; many: string }
  /** Adds a first row that removes the filter. */
  allFendles?: { selected: boolean; onPick(): void }
  testID?: string
}

export function FendleFilterPicker({ visible, roots, onPick, allFendles, ...props }: Props) {
  const { title = 'FENDLE', countNoun = { one: 'place', many: 'places' } } = props
  const { testID = 'fendle-filter-picker' } = props
  const [query, setQuery] = useState('')
  const shownRoots = useLastValueWhileClosing(visible, roots)
  const allSelected = useLastValueWhileClosing(visible, allFendles?.selected ?? false)
  const [collapsedIds, setCollapsedIds] = useState<readonly FendleId[]>([])
  const toggleOpen = (id: FendleId) =>
    setCollapsedIds((ids) =>
      ids.includes(id) ? ids.filter((other) => other !== id) : [...ids, id],
    )
  const rows = fendleFilterRows(
    expandWhere(shownRoots, (id) => !collapsedIds.includes(id)),
    query,
  )
  const showsAllRow = fendlePickerShowsAllRow(allFendles !== undefined, query)

  const clearingSearch = (close: () => void) => () => {
    setQuery('')
    close()
  }
  return (
    <FilterPickerSheet
      visible={visible}
      onClose={clearingSearch(props.onClose)}
      title={title}
      backdropAccessibilityLabel="Close the fendle picker"
      showsSearch={fendlePickerShowsSearch(fendleFilterRows(shownRoots).length)}
      query={query}
      onQueryChange={setQuery}
      searchPlaceholder="Find a fendle"
      noMatchLine={rows.length === 0 && !showsAllRow ? noFendleMatchLine(query) : undefined}
      testID={testID}
    >
      <View role="radiogroup" aria-label={title}>
        {allFendles && showsAllRow && (
          <NonFendleRow
            label="All fendles"
            selected={allSelected}
            onPress={clearingSearch(allFendles.onPick)}
            testID={`${testID}-all`}
          />
        )}
        {rows.map((row) => (
          <FendleFilterRow
            key={row.id}
            row={row}
            countNoun={countNoun}
            onPress={clearingSearch(() => onPick(row.id))}
            onToggle={() => toggleOpen(row.id)}
            testID={`${testID}-row-${row.id}`}
          />
        ))}
      </View>
    </FilterPickerSheet>
  )
}

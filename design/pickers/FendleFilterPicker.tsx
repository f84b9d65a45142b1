import type { FendleId } from '@fendles/core/ids/recordId'
import { toggled } from '@fendles/core/values/toggled'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SearchField } from '../controls/SearchField'
import { grid } from '../grid'
import { AppSheet } from '../sheets/AppSheet'
import { SheetShell } from '../sheets/SheetShell'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import { AppText } from '../type/AppText'
import { FendleFilterRow } from './FendleFilterRow'
import { expandWhere, fendleFilterRows, type PickerRoot } from './fendleFilterRows'
import { NonFendleRow } from './NonFendleRow'
import { fendlePickerShowsAllRow, fendlePickerShowsSearch, noFendleMatchLine } from './pickerSearch'
import { useLastValueWhileClosing } from './useLastValueWhileClosing'

type ChoiceProps = {
  roots: PickerRoot[]
  /** The caller closes the sheet. */
  onPick(id: FendleId): void
  countNoun?: { one: string; many: string }
  /** Adds a first row that removes the filter. */
  allFendles?: { selected: boolean; onPick(): void }
}

type Props = ChoiceProps & { visible: boolean; onClose(): void }

export function FendleFilterPicker({ visible, onClose, roots, allFendles, ...choice }: Props) {
  const shownRoots = useLastValueWhileClosing(visible, roots)
  const allSelected = useLastValueWhileClosing(visible, allFendles?.selected ?? false)
  const [collapsedIds, setCollapsedIds] = useState<ReadonlySet<FendleId>>(new Set())
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      backdropAccessibilityLabel="Close the fendle picker"
    >
      <FendleChoice
        {...choice}
        roots={shownRoots}
        allFendles={allFendles && { ...allFendles, selected: allSelected }}
        collapsedIds={collapsedIds}
        onToggle={(id) => setCollapsedIds((ids) => toggled(ids, id))}
      />
    </AppSheet>
  )
}

const TITLE = 'FENDLE'
const TEST_ID = 'fendle-filter-picker'

type TreeProps = { collapsedIds: ReadonlySet<FendleId>; onToggle(id: FendleId): void }

function FendleChoice({ roots, allFendles, collapsedIds, ...props }: ChoiceProps & TreeProps) {
  const { onPick, onToggle, countNoun = { one: 'place', many: 'places' } } = props
  const { secondary } = useTheme().color
  const [query, setQuery] = useState('')
  const rows = fendleFilterRows(
    expandWhere(roots, (id) => !collapsedIds.has(id)),
    query,
  )
  const showsAllRow = fendlePickerShowsAllRow(allFendles !== undefined, query)
  const search = fendlePickerShowsSearch(fendleFilterRows(roots).length) && (
    <View style={styles.search}>
      <SearchField
        value={query}
        onChangeText={setQuery}
        placeholder="Find a fendle"
        label="Find a fendle"
        testID={`${TEST_ID}-search`}
      />
    </View>
  )
  return (
    <SheetShell variant="editor" title={TITLE} pinned={search} testID={TEST_ID}>
      <View role="radiogroup" aria-label={TITLE}>
        {allFendles && showsAllRow && (
          <NonFendleRow
            label="All fendles"
            selected={allFendles.selected}
            onPress={allFendles.onPick}
            testID={`${TEST_ID}-all`}
          />
        )}
        {rows.map((row) => (
          <FendleFilterRow
            key={row.id}
            row={row}
            countNoun={countNoun}
            onPress={() => onPick(row.id)}
            onToggle={() => onToggle(row.id)}
            testID={`${TEST_ID}-row-${row.id}`}
          />
        ))}
      </View>
      {rows.length === 0 && !showsAllRow && (
        <AppText type="callout" color={secondary} style={styles.noMatch}>
          {noFendleMatchLine(query)}
        </AppText>
      )}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  search: { marginVertical: space.s2, marginHorizontal: grid.margin },
  noMatch: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})

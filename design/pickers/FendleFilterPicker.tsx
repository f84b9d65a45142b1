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
import { fendlePickerShowsSearch, noFendleMatchLine } from './pickerSearch'
import { useLastValueWhileClosing } from './useLastValueWhileClosing'

type ChoiceProps = {
  roots: PickerRoot[]
  /** What the numbers behind the fendles count: "note". */
  noun: string
  /** "All fendles" is selected, so there is no filter. */
  isAllSelected: boolean
  /** Called with null for "All fendles". */
  onPick(id: FendleId | null): void
}

type Props = ChoiceProps & { visible: boolean; onClose(): void }

export function FendleFilterPicker({ visible, onClose, onPick, ...choice }: Props) {
  const roots = useLastValueWhileClosing(visible, choice.roots)
  const isAllSelected = useLastValueWhileClosing(visible, choice.isAllSelected)
  const [collapsedIds, setCollapsedIds] = useState<ReadonlySet<FendleId>>(new Set())
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      backdropAccessibilityLabel="Close the fendle picker"
    >
      <FendleChoice
        roots={roots}
        noun={choice.noun}
        isAllSelected={isAllSelected}
        onPick={(id) => {
          onPick(id)
          onClose()
        }}
        collapsedIds={collapsedIds}
        onToggle={(id) => setCollapsedIds((ids) => toggled(ids, id))}
      />
    </AppSheet>
  )
}

const TITLE = 'FENDLE'
const TEST_ID = 'fendle-filter-picker'

type TreeProps = { collapsedIds: ReadonlySet<FendleId>; onToggle(id: FendleId): void }

function FendleChoice({ roots, noun, collapsedIds, ...props }: ChoiceProps & TreeProps) {
  const { isAllSelected, onPick, onToggle } = props
  const { secondary } = useTheme().color
  const [query, setQuery] = useState('')
  const rows = fendleFilterRows(
    expandWhere(roots, (id) => !collapsedIds.has(id)),
    query,
  )
  const isSearching = query.trim() !== ''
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
        {!isSearching && (
          <NonFendleRow
            label="All fendles"
            selected={isAllSelected}
            onPress={() => onPick(null)}
            testID={`${TEST_ID}-all`}
          />
        )}
        {rows.map((row) => (
          <FendleFilterRow
            key={row.id}
            row={row}
            noun={noun}
            onPress={() => onPick(row.id)}
            onToggle={() => onToggle(row.id)}
            testID={`${TEST_ID}-row-${row.id}`}
          />
        ))}
      </View>
      {rows.length === 0 && isSearching && (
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

import { moveColourLine } from '@fendles/core/fendles/colourWording'
import { buildFendleTree, subtreeIds } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText } from '@fendles/design'
import { SearchField } from '@fendles/design/controls/SearchField'
import { grid } from '@fendles/design/grid'
import { LIST_WINDOW_PROPS } from '@fendles/design/lists/listWindow'
import { NonFendleRow } from '@fendles/design/pickers/NonFendleRow'
import { moveFendleFooterState } from '@fendles/design/sheets/footerStates'
import { SheetButtons } from '@fendles/design/sheets/SheetButtons'
import { SheetHeader } from '@fendles/design/sheets/SheetHeader'
import { useSheetTitleId } from '@fendles/design/sheets/sheetContexts'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { BottomSheetFlatList } from '@gorhom/bottom-sheet'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useFendleSharing } from '../../sharing/useFendleSharing'
import { type Fendle, useFendleCounts, useFendleTree } from '../fendleReads'
import { PickerRow } from '../picker/PickerRow'
import { usePickerRows } from '../picker/usePickerRows'
import { TOP_LEVEL_LABEL } from './parentPath'

export type FendleParentPickerProps = {
  /** Null for a fendle that doesn't exist yet. */
  fendle: Fendle | null
  /** Null for the top level. */
  parentId: FendleId | null
  onChoose(parentId: FendleId | null): void
}

export function FendleParentPicker({ fendle, parentId, onChoose }: FendleParentPickerProps) {
  const { secondary } = useTheme().color
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const sharingOf = useFendleSharing()
  const [chosenId, setChosenId] = useState(parentId)
  const titleId = useSheetTitleId()

  // A fendle can't be moved into itself.
  const excludedIds = fendle ? subtreeIds(tree, fendle.id) : new Set<string>()
  const possibleParents = buildFendleTree(
    [...tree.byId.values()].filter(({ id }) => !excludedIds.has(id)),
  )
  const { rows, query, setQuery, isSearching, toggleOpen } = usePickerRows(
    possibleParents,
    parentId === null ? [] : [parentId],
  )
  const colourLine = fendle && moveColourLine(tree, { fendleId: fendle.id, parentId: chosenId })
  const { label, enabled } = moveFendleFooterState(chosenId, parentId)
  return (
    <View style={styles.picker} testID="fendle-place">
      <SheetHeader
        variant="editor"
        title={fendle ? `Move ${fendle.name}` : 'Place'}
        titleId={titleId}
      />
      <View style={styles.search}>
        <SearchField
          value={query}
          onChangeText={setQuery}
          placeholder="Find a fendle"
          label="Find a fendle"
        />
      </View>
      <BottomSheetFlatList
        {...LIST_WINDOW_PROPS}
        data={rows}
        keyExtractor={({ fendle: { id } }) => id}
        renderItem={({ item: row }) => (
          <PickerRow
            row={row}
            count={counts.get(row.fendle.id) ?? null}
            sharing={sharingOf(row.fendle.id)}
            chosen={row.fendle.id === chosenId}
            multiple={false}
            onPress={() => setChosenId(row.fendle.id)}
            onToggleOpen={toggleOpen && (() => toggleOpen(row.fendle.id))}
          />
        )}
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        ListHeaderComponent={
          isSearching ? undefined : (
            <NonFendleRow
              label={TOP_LEVEL_LABEL}
              selected={chosenId === null}
              onPress={() => setChosenId(null)}
            />
          )
        }
        ListEmptyComponent={
          isSearching ? (
            <AppText type="callout" color={secondary} style={styles.line}>
              No fendles match that.
            </AppText>
          ) : undefined
        }
      />
      {colourLine && (
        <AppText type="footnote" color={secondary} aria-live="polite" style={styles.line}>
          {startWithCapital(colourLine)}
        </AppText>
      )}
      <SheetButtons
        sheetVariant="editor"
        buttons={[{ label: fendle ? label : 'Choose', enabled, onPress: () => onChoose(chosenId) }]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { flex: 1 },
  search: { marginVertical: space.s2, marginHorizontal: grid.margin },
  list: { flex: 1 },
  line: { marginHorizontal: grid.margin, marginVertical: space.s3 },
})

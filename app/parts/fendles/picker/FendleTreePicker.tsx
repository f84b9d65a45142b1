import type { FendleId } from '@fendles/core/ids/recordId'
import { SearchField } from '@fendles/design/controls/SearchField'
import { grid } from '@fendles/design/grid'
import { LIST_WINDOW_PROPS } from '@fendles/design/lists/listWindow'
import { SheetHeader } from '@fendles/design/sheets/SheetHeader'
import { useSheetTitleId } from '@fendles/design/sheets/sheetContexts'
import { space } from '@fendles/design/tokens'
import { BottomSheetFlatList } from '@gorhom/bottom-sheet'
import type { ComponentProps, ReactElement, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { PickerRow } from './PickerRow'
import type { PickerRows } from './usePickerRows'

type RowProps = Omit<ComponentProps<typeof PickerRow>, 'row' | 'onToggleOpen'>

type Props = {
  title: string
  action?: { label: string; onPress(): void }
  search: PickerRows
  searchLabel: string
  onSubmit?(): void
  rowProps(id: FendleId): RowProps
  above?: ReactElement
  below?: ReactElement
  empty?: ReactElement
  /** What the choice means, and the buttons. */
  children?: ReactNode
  testID: string
}

/** All fendles as a tree with a search field. */
export function FendleTreePicker({ search, rowProps, ...props }: Props) {
  const { rows, query, setQuery, toggleOpen } = search
  const titleId = useSheetTitleId()
  return (
    <View style={styles.picker} testID={props.testID}>
      <SheetHeader variant="editor" title={props.title} titleId={titleId} action={props.action} />
      <View style={styles.search}>
        <SearchField
          value={query}
          onChangeText={setQuery}
          onSubmit={props.onSubmit}
          placeholder={props.searchLabel}
          label={props.searchLabel}
        />
      </View>
      <BottomSheetFlatList
        {...LIST_WINDOW_PROPS}
        data={rows}
        keyExtractor={({ fendle }) => fendle.id}
        renderItem={({ item: row }) => (
          <PickerRow
            row={row}
            {...rowProps(row.fendle.id)}
            onToggleOpen={toggleOpen && (() => toggleOpen(row.fendle.id))}
          />
        )}
        keyboardShouldPersistTaps="handled"
        style={styles.list}
        ListHeaderComponent={props.above}
        ListEmptyComponent={props.empty}
        ListFooterComponent={props.below}
      />
      {props.children}
    </View>
  )
}

const styles = StyleSheet.create({
  picker: { flex: 1 },
  search: { marginVertical: space.s2, marginHorizontal: grid.margin },
  list: { flex: 1 },
})

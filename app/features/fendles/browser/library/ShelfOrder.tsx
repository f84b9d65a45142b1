import { OrderSheet } from '@fendles/app/parts/lists/OrderSheet'
import { type ShelfSort, shelfSorts } from '@fendles/app/parts/things/shelfSorts'
import { SortControl } from '@fendles/design/chips/SortControl'
import { layout } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FIRST_LIBRARY_VIEW } from './libraryView'

type Props = { sort: ShelfSort; onSelect(sort: ShelfSort): void }

const sorts = Object.keys(shelfSorts) as ShelfSort[]

export function ShelfOrder({ sort, onSelect }: Props) {
  const [isOpen, setOpen] = useState(false)
  return (
    <View style={styles.row}>
      <SortControl
        label={shelfSorts[sort]}
        isDefault={sort === FIRST_LIBRARY_VIEW.sort}
        onPress={() => setOpen(true)}
        testID="shelf-sort"
      />
      <OrderSheet
        visible={isOpen}
        orders={sorts}
        labels={shelfSorts}
        current={sort}
        onSelect={onSelect}
        onClose={() => setOpen(false)}
        testID="shelf-sort-sheet"
      />
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    paddingHorizontal: layout.gutter,
  },
})

import { SortRow } from '@fendles/design/pickers/SortRow'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetShell } from '@fendles/design/sheets/SheetShell'
import { View } from 'react-native'
import { type BrowserSort, browserSorts } from './browserSort'

type Props = {
  visible: boolean
  current: BrowserSort
  onSelect(sort: BrowserSort): void
  onClose(): void
}

const sorts = Object.keys(browserSorts) as BrowserSort[]

export function BrowserSortSheet({ visible, current, onSelect, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Sort by" onClose={onClose} testID="browser-sort-sheet">
        <View role="radiogroup" aria-label="Sort by">
          {sorts.map((sort) => (
            <SortRow
              key={sort}
              label={browserSorts[sort]}
              selected={sort === current}
              isLast={sort === sorts.at(-1)}
              onPress={() => onSelect(sort)}
            />
          ))}
        </View>
      </SheetShell>
    </AppSheet>
  )
}

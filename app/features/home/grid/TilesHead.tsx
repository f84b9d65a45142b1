import { OrderSheet } from '@fendles/app/parts/lists/OrderSheet'
import { SortControl } from '@fendles/design/chips/SortControl'
import { ViewSwitcher } from '@fendles/design/controls/ViewSwitcher'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { type HomeSort, sortLabels, sortsOf } from './homeSorts'
import { type HomeView, homeViews } from './homeViews'

const SEGMENTS = (Object.keys(homeViews) as HomeView[]).map((value) => ({
  value,
  label: homeViews[value],
  // For screen readers, this distinguishes the "Fendles" view from the app's "Fendles" tab.
  accessibilityLabel: `${homeViews[value]} on Home`,
}))

type Props = {
  view: HomeView
  onChooseView(view: HomeView): void
  /** Null if there is nothing to sort. */
  sort: HomeSort | null
  onChooseSort(sort: HomeSort): void
}

export function TilesHead({ view, onChooseView, sort, onChooseSort }: Props) {
  const [isSorting, setSorting] = useState(false)
  const labels = sortLabels(view)
  return (
    <View style={styles.head}>
      <ViewSwitcher
        segments={SEGMENTS}
        value={view}
        onSelect={onChooseView}
        accessibilityLabel="What the tiles show"
        testID="home-face"
      />
      {sort && (
        <>
          <View style={styles.sort}>
            <SortControl
              label={labels[sort]}
              isDefault={sort === 'recent'}
              onPress={() => setSorting(true)}
              testID="home-sort"
            />
          </View>
          <OrderSheet
            visible={isSorting}
            orders={sortsOf(view)}
            labels={labels}
            current={sort}
            onSelect={onChooseSort}
            onClose={() => setSorting(false)}
            testID="home-sort-sheet"
          />
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  // If there isn't enough room, the sort button wraps to a second line.
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: space.s4,
    rowGap: space.s2,
  },
  sort: { marginLeft: 'auto' },
})

import { SortControl } from '@fendles/design/chips/SortControl'
import { ViewSwitcher } from '@fendles/design/controls/ViewSwitcher'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { type HomeFace, homeFaces } from './homeFaces'
import { type HomeSort, homeSorts } from './homeSorts'

const FACES = Object.keys(homeFaces) as HomeFace[]

type Props = {
  face: HomeFace
  onChooseFace(face: HomeFace): void
  /** Null where there is nothing to sort. */
  sort: HomeSort | null
  onChooseSort(): void
}

/** Chooses what the tiles below it stand for, and their order. */
export function TilesHead({ face, onChooseFace, sort, onChooseSort }: Props) {
  return (
    <View style={styles.head}>
      <ViewSwitcher
        segments={FACES.map((value) => ({ value, label: homeFaces[value] }))}
        value={face}
        onSelect={onChooseFace}
        accessibilityLabel="What the tiles show"
        testID="home-face"
      />
      {sort && (
        <SortControl
          label={homeSorts[face][sort] ?? ''}
          isDefault={sort === 'recent'}
          onPress={onChooseSort}
          testID="home-sort"
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  // Where the two don't fit side by side, the order gets a line of its own.
  head: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    columnGap: space.s4,
    rowGap: space.s2,
  },
})

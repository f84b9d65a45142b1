import { AppText } from '@fendles/design'
import { SortControl } from '@fendles/design/chips/SortControl'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { FendleTile } from '../../fendles/FendleTile'
import { FendleTileRows } from '../../fendles/tiles/FendleTileRows'
import { takenTileWords } from './arrangeFendles'
import { type HomeSort, homeSorts } from './homeSorts'
import { SmallerFendles } from './SmallerFendles'
import { useArrangement } from './useArrangement'
import type { HomeFendle } from './useHomeFendles'

type Props = { fendles: readonly HomeFendle[]; sort: HomeSort; onChooseSort(): void }

export function FendleGrid({ fendles, sort, onChooseSort }: Props) {
  const { rows, smaller, taken } = useArrangement(fendles, sort)
  const byId = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  return (
    <View testID="home-fendles" style={styles.section}>
      <View style={styles.header}>
        <AppText type="headline" role="heading" aria-level={2}>
          Fendles
        </AppText>
        {fendles.length > 1 && (
          <SortControl
            label={homeSorts[sort]}
            isDefault={sort === 'recent'}
            onPress={onChooseSort}
            testID="home-sort"
          />
        )}
      </View>
      <FendleTileRows
        rows={rows}
        renderTile={(id, look) => {
          const fendle = byId.get(id)
          if (!fendle) return null
          const { newNotes } = fendle
          const pigment = pigmentOfStoredColour(fendle.color)
          return <FendleTile {...{ fendle, pigment, newNotes }} {...look} />
        }}
      />
      {smaller.length > 0 && (
        <SmallerFendles
          fendles={smaller.flatMap((id) => byId.get(id) ?? [])}
          news={taken.map((tile) => takenTileWords(tile, byId))}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: layout.titleGap },
  header: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 16 },
})

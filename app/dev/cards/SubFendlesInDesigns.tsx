import type { FendleId } from '@fendles/core/ids/recordId'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { fendlePigment } from '../../parts/fendles/fendlePigment'
import { type Fendle, useFendleCounts, useFendleTree } from '../../parts/fendles/fendleReads'
import { EdgeLane } from './EdgeLane'
import { subFendlePreview } from './noteBlockContent'
import { SubFendleOutlineChip } from './SubFendleOutlineChip'
import { SubFendleTile } from './SubFendleTile'
import { useNoteCardSamples } from './useNoteCardSamples'

/** The fendles on a fendle in both designs: as tiles with a preview, and as chips. */
export function SubFendlesInDesigns({ fendleId }: { fendleId: FendleId }) {
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const fendles = tree.childrenOf(fendleId)
  const pigment = fendlePigment(tree, fendleId)
  if (fendles.length === 0) return null
  return (
    <View style={styles.both}>
      <View style={styles.tiles}>
        {fendles.map((fendle) => (
          <View key={fendle.id} style={styles.tile}>
            <TileWithPreview
              fendle={fendle}
              noteCount={counts.get(fendle.id) ?? 0}
              pigment={pigment}
            />
          </View>
        ))}
      </View>
      <EdgeLane>
        {fendles.map(({ id, name }) => (
          <SubFendleOutlineChip
            key={id}
            name={name}
            noteCount={counts.get(id) ?? 0}
            onPress={() => openFendle(id)}
          />
        ))}
      </EdgeLane>
    </View>
  )
}

/** How many notes are searched for pictures or places. */
const MAX_SEARCHED_NOTES = 30

type TileProps = { fendle: Fendle; noteCount: number; pigment: FendlePigment | null }

function TileWithPreview({ fendle: { id, name }, ...tile }: TileProps) {
  const { data: samples } = useNoteCardSamples(id, MAX_SEARCHED_NOTES)
  const preview = subFendlePreview(samples.flatMap(({ things }) => things))
  return <SubFendleTile {...tile} name={name} preview={preview} onPress={() => openFendle(id)} />
}

const styles = StyleSheet.create({
  both: { gap: space.s3 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', gap: 9 },
  tile: { flexGrow: 1, flexBasis: 140 },
})

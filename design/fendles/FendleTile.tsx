import { StyleSheet, View } from 'react-native'
import { CoverStrip } from '../cards/CoverStrip'
import { SurfacePressable } from '../motion/SurfacePressable'
import { onPigment, type PigmentName } from '../pigments'
import { pigmentSurface } from '../surfaces'
import { layout, radius, size, space } from '../tokens'
import { AppText } from '../type/AppText'

type Props = {
  name: string
  pigment: PigmentName
  count: number | string
  covers?: readonly string[]
  /** Without it the tile is as wide as its place. */
  width?: number
  height?: number
  onPress?(): void
  /** Changes the colour. */
  onLongPress?(): void
  testID?: string
}

/** A fendle as a large block of its pigment. */
export function FendleTile({ name, pigment, count, covers = [], testID, ...props }: Props) {
  const { width, height = size.fendleTileHeight } = props
  const { onPress, onLongPress } = props
  return (
    <SurfacePressable
      frame={styles.frame}
      onPress={onPress}
      onLongPress={onLongPress}
      aria-label={`${name}, ${count}`}
      accessibilityHint={onLongPress && 'Press and hold to change the colour'}
      testID={testID}
      surface={(isPressed) => [
        styles.tile,
        pigmentSurface(pigment, { isPressed }),
        { width, minHeight: height },
        covers.length > 0 && styles.aboveCovers,
      ]}
    >
      <AppText type="title" color={onPigment.title} numberOfLines={2}>
        {name}
      </AppText>
      <AppText type="footnote" color={onPigment.body} style={styles.count}>
        {count}
      </AppText>
      {covers.length > 0 && (
        <View style={styles.covers}>
          <CoverStrip covers={covers} gap={4} picture={styles.cover} />
        </View>
      )}
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  // As high as its neighbour in the row.
  frame: { flexGrow: 1 },
  tile: { flexGrow: 1, padding: layout.cardPadding, borderRadius: radius.xl, overflow: 'hidden' },
  count: { marginTop: space.s1 },
  covers: { position: 'absolute', right: 12, bottom: 12 },
  cover: { width: 36, height: 54, borderRadius: 5 },
  // Larger text makes the tile higher and doesn't run under the covers.
  aboveCovers: { paddingBottom: 74 },
})

import { StyleSheet, View } from 'react-native'
import { CoverStrip } from '../cards/CoverStrip'
import { pigmentSurface } from '../cards/surfaces'
import { SurfacePressable } from '../motion/SurfacePressable'
import { onPigment, type PigmentName } from '../pigments'
import type { DesignTheme } from '../theme/designTheme'
import { layout, radius, size, space } from '../tokens'
import { V2Text } from '../type/V2Text'

type Props = {
  theme: DesignTheme
  name: string
  pigment: PigmentName
  count: number | string
  covers?: readonly string[]
  width?: number
  height?: number
  onPress?(): void
  /** Changes the colour. */
  onLongPress?(): void
  testID?: string
}

/** A fendle as a large block of its pigment. */
export function FendleTile({ name, pigment, count, covers = [], testID, ...props }: Props) {
  const { width = size.fendleTileWidth, height = size.fendleTileHeight } = props
  const { onPress, onLongPress } = props
  return (
    <SurfacePressable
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
      <V2Text style="title" color={onPigment.title} numberOfLines={2}>
        {name}
      </V2Text>
      <V2Text style="footnote" color={onPigment.body} extra={styles.count}>
        {count}
      </V2Text>
      {covers.length > 0 && (
        <View style={styles.covers}>
          <CoverStrip covers={covers} gap={4} picture={styles.cover} />
        </View>
      )}
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  tile: { padding: layout.cardPadding, borderRadius: radius.xl, overflow: 'hidden' },
  count: { marginTop: space.s1 },
  covers: { position: 'absolute', right: 12, bottom: 12 },
  cover: { width: 36, height: 54, borderRadius: 5 },
  // Larger text makes the tile higher and doesn't run under the covers.
  aboveCovers: { paddingBottom: 66 },
})

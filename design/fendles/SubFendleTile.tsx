import { StyleSheet } from 'react-native'
import { SurfacePressable } from '../motion/SurfacePressable'
import { onPigment, type PigmentName } from '../pigments'
import { pigmentSurface } from '../surfaces'
import { layout, radius, size } from '../tokens'
import { AppText } from '../type/AppText'

type Props = {
  name: string
  pigment: PigmentName
  count?: number | string
  /** Without it the tile takes the free space of its row. */
  width?: number
  onPress?(): void
  testID?: string
}

/** A sub-fendle as a block of its pigment. */
export function SubFendleTile({ name, pigment, count, width, onPress, testID }: Props) {
  return (
    <SurfacePressable
      frame={width === undefined ? styles.sharesRow : { width }}
      onPress={onPress}
      aria-label={count === undefined ? name : `${name}, ${count}`}
      testID={testID}
      surface={(isPressed) => [styles.tile, pigmentSurface(pigment, { isPressed })]}
    >
      <AppText type="blockTitle" color={onPigment.title} numberOfLines={2}>
        {name}
      </AppText>
      {count !== undefined && (
        <AppText type="footnote" color={onPigment.body} style={styles.count}>
          {count}
        </AppText>
      )}
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  sharesRow: { flex: 1 },
  tile: {
    flexGrow: 1,
    minHeight: size.subFendleTileHeight,
    justifyContent: 'flex-end',
    paddingHorizontal: layout.cardPadding,
    paddingVertical: 14,
    borderRadius: radius.lg,
  },
  count: { marginTop: 2 },
})

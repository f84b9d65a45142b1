import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { onPigment } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families, textStyles, trackingPx } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { PagePicture } from '../../parts/files/PagePicture'
import { formatCount } from './formatCount'
import type { SubFendlePreview } from './noteBlockContent'
import { PinField } from './PinField'

type Props = {
  name: string
  noteCount: number
  pigment: FendlePigment | null
  preview: SubFendlePreview
  onPress(): void
}

export function SubFendleTile({ name, noteCount, pigment, preview, onPress }: Props) {
  const { color, card } = useTheme()
  const ink = pigment ? onPigment.title : color.ink
  return (
    <SurfacePressable
      role="link"
      aria-label={`${name}, ${count(noteCount, 'note')}`}
      onPress={onPress}
      frame={styles.frame}
      surface={(isPressed) => [
        styles.tile,
        card.shadow,
        { backgroundColor: pigment?.fill ?? color.well },
        isPressed && styles.pressed,
      ]}
    >
      <View style={styles.top}>
        <AppText color={ink} style={textStyles.countEyebrow}>
          {formatCount(noteCount)}
        </AppText>
        <View style={styles.preview}>
          <Preview preview={preview} color={ink} />
        </View>
      </View>
      <AppText color={ink} numberOfLines={1} style={styles.name}>
        {name}
      </AppText>
    </SurfacePressable>
  )
}

function Preview({ preview, color }: { preview: SubFendlePreview; color: string }) {
  switch (preview.kind) {
    case 'plain':
      return null
    case 'map':
      return <PinField pins={preview.pins} color={color} />
    case 'pictures':
      return preview.pictures.map(({ key, url, aspect }) => (
        <View key={key} style={[styles.picture, { aspectRatio: aspect }]}>
          <PagePicture url={url} />
        </View>
      ))
  }
}

const NAME_SIZE = 18

const styles = StyleSheet.create({
  frame: { flexGrow: 1 },
  tile: {
    minHeight: 96,
    padding: 12,
    gap: 4,
    borderRadius: 4,
    justifyContent: 'space-between',
    overflow: 'hidden',
  },
  pressed: { opacity: 0.9 },
  top: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  preview: {
    flex: 1,
    height: 42,
    flexDirection: 'row',
    justifyContent: 'flex-end',
    gap: 4,
  },
  picture: { height: '100%', borderRadius: 2, overflow: 'hidden' },
  name: {
    fontFamily: families.chivoExtraBold,
    fontSize: NAME_SIZE,
    letterSpacing: trackingPx(NAME_SIZE),
  },
})

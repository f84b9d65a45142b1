import { PagePicture } from '@fendles/app/parts/files/PagePicture'
import { AppText } from '@fendles/design'
import { withAlpha } from '@fendles/design/colour/colourText'
import type { Glyph } from '@fendles/design/glyphs/icons'
import { SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { specialGlyphs, thingGlyph } from './thingGlyphs'
import type { ThingView } from './thingView'

type Props = { view: ThingView; style: StyleProp<ViewStyle> }

export function ThingPicture({ view, style }: Props) {
  const { stone } = useTheme().color
  return (
    <View style={[styles.frame, { backgroundColor: stone }, style]}>
      <Inside {...view} />
    </View>
  )
}

function Inside({ picture, thing }: ThingView) {
  const { secondary } = useTheme().color
  switch (picture.kind) {
    case 'picture':
      return <StoredPicture {...picture} fallback={thingGlyph(thing)} />
    case 'site':
      return (
        <AppText type="headline" color={secondary}>
          {picture.letter}
        </AppText>
      )
    case 'glyph': {
      const { glyph } = picture
      const Drawing = glyph === 'kind' ? thingGlyph(thing) : specialGlyphs[glyph]
      return <Drawing color={secondary} size={icon.row} />
    }
    case 'looking':
      return <PicturePlaceholder />
  }
}

function PicturePlaceholder() {
  const breath = useSkeletonBreath()
  return <SkeletonShape breath={breath} width="100%" radius={0} style={StyleSheet.absoluteFill} />
}

type StoredProps = { url: string; duration: string | null; fallback: Glyph }

function StoredPicture({ url, duration, fallback: Fallback }: StoredProps) {
  const { card, secondary } = useTheme().color
  return (
    <>
      <PagePicture url={url} fallback={<Fallback color={secondary} size={icon.row} />} />
      {duration && (
        <AppText
          type="caption"
          tabular
          style={[styles.duration, { backgroundColor: withAlpha(card, 0.9) }]}
        >
          {duration}
        </AppText>
      )}
    </>
  )
}

const styles = StyleSheet.create({
  frame: {
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.sm,
  },
  duration: {
    position: 'absolute',
    right: 2,
    bottom: 2,
    paddingHorizontal: space.s1,
    borderRadius: radius.sm,
    overflow: 'hidden',
  },
})

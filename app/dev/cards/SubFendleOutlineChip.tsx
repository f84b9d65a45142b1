import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { ChipBase } from '@fendles/design/chips/ChipBase'
import { useTheme } from '@fendles/design/theme/useTheme'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families, trackingPx } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

type Props = { name: string; noteCount: number; onPress(): void }

export function SubFendleOutlineChip({ name, noteCount, onPress }: Props) {
  const { ink, secondary } = useTheme().color
  const scaling = { maxFontSizeMultiplier: MAX_FONT_SIZE_MULTIPLIER }
  return (
    <View style={styles.room}>
      <ChipBase accessibilityLabel={`${name}, ${noteCount}`} onPress={onPress}>
        <AppText {...scaling} color={ink} numberOfLines={1} style={styles.name}>
          {name}
        </AppText>
        <AppText {...scaling} color={secondary} style={styles.noteCount}>
          {numberWording(noteCount)}
        </AppText>
      </ChipBase>
    </View>
  )
}

const NAME_SIZE = 13

const styles = StyleSheet.create({
  room: { maxWidth: 190 },
  name: {
    flexShrink: 1,
    fontFamily: families.chivoMedium,
    fontSize: NAME_SIZE,
    letterSpacing: trackingPx(NAME_SIZE),
  },
  noteCount: { marginLeft: 5, fontFamily: families.sansBold, fontSize: 10.5 },
})

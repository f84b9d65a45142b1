import { StyleSheet, View } from 'react-native'
import { SortIcon } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { textStyles } from '../type/typography'
import { chip } from './chipGeometry'

type Props = {
  label: string
  isDefault: boolean
  onPress(): void
  testID?: string
}

export function SortControl({ label, isDefault, onPress, testID }: Props) {
  const { ink, secondary } = useTheme().color
  const color = isDefault ? secondary : ink
  return (
    <PlainPressable
      target="glyph"
      onPress={onPress}
      aria-label={`Sort: ${label}${isDefault ? '' : ', changed from default'}`}
      testID={testID}
      style={styles.control}
    >
      <AppText numberOfLines={2} style={[styles.label, { color }]}>
        {label}
      </AppText>
      {/* Wrapped in a View, because browsers would otherwise shrink the icon together with the label. */}
      <View>
        <SortIcon color={color} size={12} />
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  control: {
    flexDirection: 'row',
    alignItems: 'center',
    minHeight: chip.height,
    flexShrink: 1,
    gap: chip.sortGlyphGap,
  },
  label: {
    ...textStyles.capitalEyebrow,
    // Large text can wrap to a second line.
    textAlign: 'right',
    flexShrink: 1,
  },
})

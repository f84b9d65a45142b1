import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { useTheme } from '../theme/useTheme'
import { AppText } from './AppText'
import { MAX_FONT_SIZE_MULTIPLIER } from './typeScale'
import { textStyles } from './typography'

type Props = {
  label: string
  color?: string
  allowWrap?: boolean
}

export function SectionLabel({ label, color, allowWrap = false }: Props) {
  const { tertiary } = useTheme().color
  return (
    <View style={styles.row}>
      <AppText
        role="heading"
        aria-level={2}
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        numberOfLines={allowWrap ? undefined : 1}
        style={[styles.label, { color: color ?? tertiary }]}
      >
        {label}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { paddingVertical: 8, paddingHorizontal: grid.margin },
  label: textStyles.capitalEyebrow,
})

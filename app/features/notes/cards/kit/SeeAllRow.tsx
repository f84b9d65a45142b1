import { AppText } from '@fendles/design'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

export function SeeAllRow({ label, onPress }: { label: string; onPress(): void }) {
  const { tertiary } = useTheme().color
  return (
    <PlainPressable target="row" onPress={onPress} style={styles.row}>
      <AppText type="subhead" style={styles.label}>
        {label}
      </AppText>
      <CaretRightIcon color={tertiary} size={icon.mark} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: size.button,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s3,
  },
  label: { flex: 1 },
})

import { AppText } from '@fendles/design'
import { ChecklistIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export function MakeCheckboxes({ onPress }: { onPress(): void }) {
  const { accent } = useTheme().color
  return (
    <PlainPressable target="row" onPress={onPress} style={styles.row}>
      <View style={styles.lead}>
        <ChecklistIcon color={accent} size={icon.row} />
      </View>
      <AppText type="subhead" color={accent}>
        Make these checkboxes
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
  },
  lead: { width: size.check, alignItems: 'center' },
})

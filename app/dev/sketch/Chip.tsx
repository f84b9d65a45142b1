import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { StyleSheet } from 'react-native'
import { chipAccessibility } from './chipAccessibility'
import { fonts, useTheme } from './useTheme'

type Props = { label: string; selected?: boolean; onPress(): void }

export function Chip({ label, selected = false, onPress }: Props) {
  const { ink, white, highlight } = useTheme()
  const look = { backgroundColor: selected ? highlight : white, borderColor: ink }
  return (
    <PlainPressable
      target="chip"
      {...chipAccessibility(label, selected)}
      onPress={onPress}
      style={[styles.chip, look]}
    >
      <AppText numberOfLines={1} style={[styles.label, { color: ink }]}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  chip: { paddingVertical: 2, paddingHorizontal: 10, borderRadius: 3, borderWidth: 1.5 },
  label: { fontFamily: fonts.sans, fontSize: 12 },
})

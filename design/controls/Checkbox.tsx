import { StyleSheet } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { size } from '../tokens'
import { TickMark } from './TickMark'

type Props = {
  checked: boolean
  onToggle(): void
  label: string
  testID?: string
}

export function Checkbox({ checked, onToggle, label, testID }: Props) {
  const { color } = useTheme()
  const box = checked
    ? { backgroundColor: color.accent, borderWidth: 0 }
    : { borderColor: color.tertiary, borderWidth: 1.5 }
  return (
    <PlainPressable
      target="still"
      onPress={onToggle}
      role="checkbox"
      aria-checked={checked}
      aria-label={label}
      testID={testID}
      style={[styles.box, box]}
    >
      <TickMark checked={checked} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  box: {
    width: size.check,
    height: size.check,
    borderRadius: size.check / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
})

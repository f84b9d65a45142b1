import { StyleSheet, View } from 'react-native'
import type { Kind } from '../kinds'
import { kindMark, kindTint } from '../theme/theme'
import { useTheme } from '../theme/useTheme'
import { ChipBase } from './ChipBase'
import { ChipLabel } from './ChipLabel'
import { chip } from './chipGeometry'

type Props = {
  label: string
  kind: Kind
  active: boolean
  onPress(): void
}

export function KindChip({ active, ...props }: Props) {
  return active ? <ActiveKindChip {...props} /> : <InactiveKindChip {...props} />
}

type KindProps = Omit<Props, 'active'>

function InactiveKindChip({ label, kind, onPress }: KindProps) {
  const theme = useTheme()
  const { color } = theme
  return (
    <ChipBase onPress={onPress} accessibilityLabel={`Filter by ${label}`}>
      <View style={[styles.dot, { backgroundColor: kindMark(theme, kind) }]} />
      <ChipLabel color={color.secondary}>{label}</ChipLabel>
    </ChipBase>
  )
}

function ActiveKindChip({ label, kind, onPress }: KindProps) {
  const theme = useTheme()
  const ink = kindMark(theme, kind)
  return (
    <ChipBase
      onPress={onPress}
      fill={kindTint(theme, kind)}
      selected
      accessibilityLabel={`${label} filter active`}
    >
      <ChipLabel color={ink}>{label}</ChipLabel>
    </ChipBase>
  )
}

const styles = StyleSheet.create({
  dot: {
    width: chip.dotSize,
    height: chip.dotSize,
    borderRadius: chip.dotSize / 2,
    marginRight: chip.dotGap,
  },
})

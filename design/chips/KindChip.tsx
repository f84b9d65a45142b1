import { StyleSheet, View } from 'react-native'
import type { Kind } from '../kinds'
import { kindMark, kindTint } from '../theme/theme'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { ChipBase } from './ChipBase'
import { ChipLabel } from './ChipLabel'
import { chip } from './chipGeometry'

type Props = {
  label: string
  kind: Kind
  active: boolean
  onPress(): void
  count?: number
}

export function KindChip({ active, ...props }: Props) {
  return active ? <ActiveKindChip {...props} /> : <InactiveKindChip {...props} />
}

type KindProps = Omit<Props, 'active'>

function InactiveKindChip({ label, kind, count, onPress }: KindProps) {
  const theme = useTheme()
  const { color } = theme
  return (
    <ChipBase onPress={onPress} accessibilityLabel={`Filter by ${spokenLabel(label, count)}`}>
      <View style={[styles.dot, { backgroundColor: kindMark(theme, kind) }]} />
      <ChipLabel color={color.secondary}>
        {label}
        <Count count={count} color={color.tertiary} />
      </ChipLabel>
    </ChipBase>
  )
}

function ActiveKindChip({ label, kind, count, onPress }: KindProps) {
  const theme = useTheme()
  const ink = kindMark(theme, kind)
  return (
    <ChipBase
      onPress={onPress}
      fill={kindTint(theme, kind)}
      selected
      accessibilityLabel={`${spokenLabel(label, count)} filter active`}
    >
      <ChipLabel color={ink}>
        {label}
        <Count count={count} color={theme.color.secondary} />
      </ChipLabel>
    </ChipBase>
  )
}

function Count({ count, color }: { count?: number; color: string }) {
  return count === undefined ? null : <AppText style={{ color }}>{` ${count}`}</AppText>
}

function spokenLabel(label: string, count?: number): string {
  return count === undefined ? label : `${label}, ${count}`
}

const styles = StyleSheet.create({
  dot: {
    width: chip.dotSize,
    height: chip.dotSize,
    borderRadius: chip.dotSize / 2,
    marginRight: chip.dotGap,
  },
})

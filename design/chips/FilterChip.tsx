import { SlidersIcon } from '../glyphs/icons'
import { useTheme } from '../theme/useTheme'
import { ChipBase } from './ChipBase'

type Props = { onPress(): void; appliedCount: number; testID?: string }

export function FilterChip({ onPress, appliedCount, testID }: Props) {
  const { color } = useTheme()
  const selected = appliedCount > 0
  return (
    <ChipBase
      onPress={onPress}
      haptic={null}
      fill={selected ? color.accentSoft : undefined}
      selected={selected}
      accessibilityLabel={selected ? `Open filters, ${appliedCount} applied` : 'Open filters'}
      testID={testID}
    >
      <SlidersIcon color={selected ? color.ink : color.secondary} size={10} />
    </ChipBase>
  )
}

import { at } from '@fendles/core/values/at'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { StyleSheet } from 'react-native'
import { filterChipAccessibility } from './chipAccessibility'
import { fendleChipColour } from './fendleChipColour'
import { HardShadow } from './HardShadow'
import { fonts, useTheme } from './useTheme'

const RADIUS = 3

type ChipProps = { selected: boolean; onPress(): void }

export function AllFilterChip(props: ChipProps) {
  const { chipPalette, blue } = useTheme()
  const fills = { fill: at(chipPalette, 0), deepFill: blue }
  return <FilterChip {...props} {...fills} label="ALL" spokenLabel="All fendles" />
}

type FendleProps = ChipProps & { fendleId: string | number; label: string }

export function FendleFilterChip({ fendleId, ...props }: FendleProps) {
  const { chipPalette, chipPaletteDeep } = useTheme()
  return (
    <FilterChip
      {...props}
      fill={fendleChipColour(fendleId, chipPalette)}
      deepFill={fendleChipColour(fendleId, chipPaletteDeep)}
    />
  )
}

type Props = ChipProps & {
  label: string
  spokenLabel?: string
  fill: string
  deepFill: string
}

function FilterChip({ label, spokenLabel = label, selected, fill, deepFill, onPress }: Props) {
  const { ink, textMuted } = useTheme()
  const colors = selected
    ? { backgroundColor: deepFill, borderColor: ink }
    : { backgroundColor: fill, borderColor: 'rgba(35,42,61,.35)', opacity: 0.55 }
  // Always render the shadow. If it were added when the chip is pressed, the chip would be created again and lose the
  // keyboard focus.
  return (
    <HardShadow color={selected ? ink : 'transparent'} radius={RADIUS}>
      <PlainPressable
        target="chip"
        {...filterChipAccessibility(spokenLabel, selected)}
        onPress={onPress}
        style={[styles.chip, colors]}
      >
        <AppText
          numberOfLines={1}
          style={[styles.label, { color: selected ? '#ffffff' : textMuted }]}
        >
          {label}
        </AppText>
      </PlainPressable>
    </HardShadow>
  )
}

const styles = StyleSheet.create({
  chip: { paddingVertical: 2, paddingHorizontal: 10, borderRadius: RADIUS, borderWidth: 1.5 },
  label: { fontFamily: fonts.hand, fontSize: 12, textAlign: 'center' },
})

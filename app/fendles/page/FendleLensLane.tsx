import { AppText } from '@fendles/design'
import { ChipBase } from '@fendles/design/chips/ChipBase'
import { ChipLabel } from '@fendles/design/chips/ChipLabel'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import { onPigment } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { FendleLens, LensChip } from './fendleBody'

type Props = {
  pigment: FendlePigment | null
  chips: readonly LensChip[]
  lens: FendleLens
  onLens(lens: FendleLens): void
  /** There are fendles in this one, whose notes can be left out. */
  hasFendles: boolean
  onlyHere: boolean
  onOnlyHere(onlyHere: boolean): void
}

/** Narrows the page to one kind of things, or to what is on the fendle itself. */
export function FendleLensLane({ pigment, chips, hasFendles, ...chosen }: Props) {
  const { lens, onLens, onlyHere, onOnlyHere } = chosen
  const { hairline } = useTheme().color
  const scopes = hasFendles || onlyHere
  if (chips.length === 0 && !scopes) return null
  return (
    <View style={styles.toTheEdges}>
      <ChipLane testID="fendle-lenses">
        <View style={styles.edge} />
        {chips.map((chip) => (
          <LaneChip
            key={chip.lens}
            {...chip}
            pigment={pigment}
            active={chip.lens === lens}
            onPress={() => onLens(chip.lens)}
          />
        ))}
        {chips.length > 0 && scopes && (
          <View aria-hidden style={[styles.divider, { backgroundColor: hairline }]} />
        )}
        {scopes && (
          <LaneChip
            label="Only here"
            count={null}
            pigment={pigment}
            active={onlyHere}
            onPress={() => onOnlyHere(!onlyHere)}
          />
        )}
      </ChipLane>
    </View>
  )
}

type ChipProps = {
  label: string
  count: string | null
  pigment: FendlePigment | null
  active: boolean
  onPress(): void
}

function LaneChip({ label, count, pigment, active, onPress }: ChipProps) {
  const { color } = useTheme()
  const ink = active ? onPigment.title : color.ink
  return (
    <ChipBase
      onPress={onPress}
      fill={active ? (pigment?.fill ?? color.accent) : undefined}
      selected={active}
      accessibilityLabel={[label, count].filter(Boolean).join(', ')}
      testID={`fendle-lens-${label}`}
    >
      <ChipLabel color={ink}>
        {label}
        {count !== null && (
          <AppText
            style={{ color: active ? onPigment.body : color.secondary }}
          >{` ${count}`}</AppText>
        )}
      </ChipLabel>
    </ChipBase>
  )
}

const styles = StyleSheet.create({
  toTheEdges: { marginHorizontal: -layout.gutter },
  edge: { width: layout.gutter - 8 },
  divider: { width: 1, height: 16 },
})

import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { ChipBase } from '@fendles/design/chips/ChipBase'
import { ChipLabel } from '@fendles/design/chips/ChipLabel'
import { chip } from '@fendles/design/chips/chipGeometry'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { EdgeLane } from './EdgeLane'

export type Choice<Value extends string | null> = {
  value: Value
  label: string
  dot?: string
  count?: number
}

type Props<Value extends string | null> = {
  label: string
  choices: readonly Choice<Value>[]
  chosen: Value
  onChoose(value: Value): void
}

export function ChoiceLane<Value extends string | null>({
  label,
  choices,
  chosen,
  onChoose,
}: Props<Value>) {
  const { tertiary } = useTheme().color
  return (
    <View style={styles.lane}>
      <AppText role="heading" aria-level={2} color={tertiary} style={styles.label}>
        {label}
      </AppText>
      <EdgeLane>
        {choices.map((choice) => (
          <ChoiceChip
            key={choice.value}
            {...choice}
            active={choice.value === chosen}
            onPress={() => onChoose(choice.value)}
          />
        ))}
      </EdgeLane>
    </View>
  )
}

type ChipProps = Omit<Choice<null>, 'value'> & { active: boolean; onPress(): void }

function ChoiceChip({ label, dot, count, active, onPress }: ChipProps) {
  const { accent, onAccent, ink, secondary } = useTheme().color
  const countText = count === undefined ? null : numberWording(count)
  return (
    <ChipBase
      onPress={onPress}
      fill={active ? accent : undefined}
      selected={active}
      accessibilityLabel={[label, countText].filter(Boolean).join(', ')}
    >
      {dot && !active && <View style={[styles.dot, { backgroundColor: dot }]} />}
      <ChipLabel color={active ? onAccent : ink}>
        {label}
        {countText && <AppText color={active ? onAccent : secondary}>{` ${countText}`}</AppText>}
      </ChipLabel>
    </ChipBase>
  )
}

const styles = StyleSheet.create({
  lane: { gap: space.s2 },
  label: textStyles.capitalEyebrow,
  dot: {
    width: chip.dotSize,
    height: chip.dotSize,
    borderRadius: chip.dotSize / 2,
    marginRight: chip.dotGap,
  },
})

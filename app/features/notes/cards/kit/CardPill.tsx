import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useHeldPress } from '@fendles/design/motion/useHeldPress'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'

type Props = {
  label: string
  /** What a screen reader says in its place. */
  accessibilityLabel?: string
  /** What it started still runs. */
  busy?: boolean
  onPress(): void
}

/** A small button at the end of a card's row. */
export function CardPill({ label, accessibilityLabel, busy = false, onPress }: Props) {
  const { stone } = useTheme().color
  const breathing = useWorkingBreath(busy)
  return (
    <PlainPressable
      {...useHeldPress()}
      target="chip"
      onPress={onPress}
      disabled={busy}
      aria-label={accessibilityLabel ?? label}
      aria-busy={busy}
      style={[styles.pill, { backgroundColor: stone }]}
    >
      <Animated.View style={breathing}>
        <AppText type="caption" numberOfLines={1}>
          {label}
        </AppText>
      </Animated.View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  pill: {
    minHeight: size.chip,
    justifyContent: 'center',
    paddingHorizontal: space.s3,
    paddingVertical: space.s1,
    borderRadius: radius.pill,
  },
})

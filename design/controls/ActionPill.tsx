import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { PlainPressable } from '../motion/PlainPressable'
import { useRowMenuPress } from '../motion/useRowMenuPress'
import { useWorkingBreath } from '../motion/useWorkingBreath'
import { useTheme } from '../theme/useTheme'
import { radius, size, space } from '../tokens'
import { AppText } from '../type/AppText'

type Props = {
  label: string
  onPress(): void
  disabled?: boolean
  busy?: boolean
  accent?: boolean
  accessibilityLabel?: string
  testID?: string
}

/** A small button next to what it acts on, such as "Mark read" or "Check now". */
export function ActionPill({ label, onPress, accessibilityLabel, testID, ...state }: Props) {
  const { disabled = false, busy = false, accent = false } = state
  const { color } = useTheme()
  const breathing = useWorkingBreath(busy)
  const [ground, ink] = accent ? [color.accentSoft, color.accent] : [color.stone, color.ink]
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="chip"
      onPress={onPress}
      disabled={disabled || busy}
      aria-label={accessibilityLabel ?? label}
      aria-busy={busy}
      testID={testID}
      style={[
        styles.pill,
        disabled
          ? { borderColor: color.hairline }
          : { borderColor: 'transparent', backgroundColor: ground },
      ]}
    >
      <Animated.View style={breathing}>
        <AppText type="caption" numberOfLines={1} color={disabled ? color.tertiary : ink}>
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
    borderWidth: 1,
    borderRadius: radius.pill,
  },
})

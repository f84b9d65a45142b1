import { Pressable, StyleSheet } from 'react-native'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { radius, size, space } from '../tokens'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'

type Props = {
  label: string
  onPress(): void
  disabled?: boolean
  accessibilityLabel?: string
  testID?: string
}

/** The one main action of a plain screen. */
export function PrimaryButton({ label, onPress, disabled = false, testID, ...spoken }: Props) {
  const { accent, surface, text } = useResolvedTheme()
  return (
    <Pressable
      role="button"
      aria-label={spoken.accessibilityLabel ?? label}
      aria-disabled={disabled}
      disabled={disabled}
      onPress={onPress}
      testID={testID}
      style={[styles.button, { backgroundColor: disabled ? surface.sunkenDeep : accent.primary }]}
    >
      <AppText
        numberOfLines={1}
        style={[styles.label, { color: disabled ? text.muted : accent.onPrimary }]}
      >
        {label}
      </AppText>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: size.button,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.s5,
    borderRadius: radius.pill,
  },
  label: { fontFamily: families.sansSemiBold, fontSize: 14 },
})

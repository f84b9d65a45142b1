import { SendIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = { label: string; disabled: boolean; onPress(): void; testID: string }

/** Saves what a box holds. */
export function SendButton({ label, disabled, onPress, testID }: Props) {
  const { accent, onAccent } = useTheme().color
  return (
    <PlainPressable
      target="chip"
      haptic="send"
      aria-label={label}
      testID={testID}
      disabled={disabled}
      onPress={onPress}
    >
      <View style={[styles.circle, { backgroundColor: accent }, disabled && styles.idle]}>
        <SendIcon color={onAccent} size={18} />
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  circle: {
    width: size.control,
    height: size.control,
    borderRadius: size.control / 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  idle: { opacity: 0.4 },
})

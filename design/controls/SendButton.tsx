import { StyleSheet, View } from 'react-native'
import { SendIcon } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { size } from '../tokens'

type Props = { label: string; disabled: boolean; onPress(): void; testID: string }

/** Sends or saves what was written. */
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

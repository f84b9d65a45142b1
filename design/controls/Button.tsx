import { StyleSheet } from 'react-native'
import { withAlpha } from '../colour/colourText'
import { SurfacePressable } from '../motion/SurfacePressable'
import { useTheme } from '../theme/useTheme'
import { radius, space } from '../tokens'
import { AppText } from '../type/AppText'

type Props = {
  label: string
  /** For screen readers, if several buttons on the screen have the same label. */
  spokenLabel?: string
  /** A secondary button has a background, a tertiary one only text. */
  kind: 'secondary' | 'tertiary'
  onPress(): void
  testID?: string
}

export function Button({ label, spokenLabel, kind, onPress, testID }: Props) {
  const { mode, color } = useTheme()
  const { accent, pressed } = color
  const fill = (isPressed: boolean) => {
    // Translucent, so that the button stands out on every background.
    if (kind === 'secondary') return withAlpha(accent, mode === 'dark' ? 0.2 : 0.1)
    return isPressed ? pressed : 'transparent'
  }
  return (
    <SurfacePressable
      onPress={onPress}
      aria-label={spokenLabel}
      testID={testID}
      surface={(isPressed) => [styles.button, { backgroundColor: fill(isPressed) }]}
    >
      <AppText type="subhead" color={accent}>
        {label}
      </AppText>
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: 40,
    paddingHorizontal: space.s5,
    paddingVertical: space.s2,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
})

import { StyleSheet } from 'react-native'
import { withAlpha } from '../colour/colourText'
import { SurfacePressable } from '../motion/SurfacePressable'
import type { DesignTheme } from '../theme/designTheme'
import { radius, size, space } from '../tokens'
import { V2Text } from '../type/V2Text'

type Props = {
  theme: DesignTheme
  label: string
  /** A secondary button is filled, a tertiary one only its words. */
  kind: 'secondary' | 'tertiary'
  onPress(): void
  testID?: string
}

/** A labelled button beside or under other content. */
export function Button({ theme, label, kind, onPress, testID }: Props) {
  const { accent, pressed } = theme.color
  const fill = (isPressed: boolean) => {
    // See-through, so that the button stands out on every mood.
    if (kind === 'secondary') return withAlpha(accent, theme.mode === 'dark' ? 0.2 : 0.1)
    return isPressed ? pressed : 'transparent'
  }
  return (
    <SurfacePressable
      onPress={onPress}
      testID={testID}
      hitSlop={space.s1}
      surface={(isPressed) => [styles.button, { backgroundColor: fill(isPressed) }]}
    >
      <V2Text style="subhead" color={accent}>
        {label}
      </V2Text>
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  button: {
    minHeight: size.search,
    paddingHorizontal: space.s5,
    paddingVertical: space.s2,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
})

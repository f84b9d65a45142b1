import { Pressable, StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { usePress } from '../motion/usePress'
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
  const press = usePress()
  const { accent, accentSoft, pressed } = theme.color
  const fill = kind === 'secondary' ? accentSoft : press.isPressed ? pressed : 'transparent'
  return (
    <Animated.View style={press.style}>
      <Pressable
        {...press.handlers}
        onPress={onPress}
        role="button"
        aria-label={label}
        testID={testID}
        hitSlop={space.s1}
        style={[styles.button, { backgroundColor: fill }]}
      >
        <V2Text style="subhead" color={accent}>
          {label}
        </V2Text>
      </Pressable>
    </Animated.View>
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

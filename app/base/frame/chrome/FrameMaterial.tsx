import { StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { FrameChrome } from './frameChrome'
import { MaterialFill } from './MaterialFill'
import { raised } from './raised'

/** Content fades away over this height at the lower edge of the chrome. */
const FADE = 16
/** Scrolled this far, the content is fully behind the material. */
const FULL_AT = 24

type Props = { chrome: FrameChrome; hidden: SharedValue<number>; titleRowHeight: number }

/** Keeps a title readable while content passes behind it; at the top of the content it is clear. */
export function FrameMaterial({ chrome, hidden, titleRowHeight }: Props) {
  const showing = useAnimatedStyle(() => ({
    opacity: Math.max(0, Math.min(1, chrome.scroll.get().y / FULL_AT)),
    ...raised(titleRowHeight * hidden.get()),
  }))
  return (
    <Animated.View testID="header-material" style={[styles.material, showing]}>
      <MaterialFill fade={FADE} />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  material: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    bottom: -FADE,
    pointerEvents: 'none',
  },
})

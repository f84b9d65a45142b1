import { StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { FrameChrome } from './frameChrome'
import { MaterialFill } from './MaterialFill'
import { raised } from './raised'

/** The height of the gradient at the lower edge of the header. */
const FADE = 16
/** After scrolling this far, the header's background has faded in completely. */
const OPAQUE_AFTER = 24

type Props = { chrome: FrameChrome; hidden: SharedValue<number>; titleRowHeight: number }

/**
 * The header's background, which keeps the title readable while content scrolls behind it. Transparent at the top of
 * the content.
 */
export function FrameMaterial({ chrome, hidden, titleRowHeight }: Props) {
  const showing = useAnimatedStyle(() => ({
    opacity: Math.max(0, Math.min(1, chrome.scroll.get().y / OPAQUE_AFTER)),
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

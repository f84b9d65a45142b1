import { type ReactNode, useId } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import Svg, { Circle, Defs, Pattern, Rect } from 'react-native-svg'
import { PAPER_CELL, paperShift } from './paperShift'
import { useTheme } from './useTheme'

type Props = {
  /** Without it, the dots don't move. */
  scrollY?: SharedValue<number>
  children: ReactNode
}

/** Dotted paper behind the `children`. Scrolling moves the dots without redrawing them. */
export function PaperBackground({ scrollY, children }: Props) {
  const { paper, dotColor } = useTheme()
  // The pattern needs a unique name, because there can be two papers on one screen.
  const pattern = `paper-${useId().replace(/\W/g, '')}`
  const moved = useAnimatedStyle(() => ({
    transform: [{ translateY: -paperShift(scrollY?.get() ?? 0) }],
  }))
  return (
    <View style={[styles.paper, { backgroundColor: paper }]}>
      <Animated.View style={[styles.dots, moved]}>
        <Svg width="100%" height="100%">
          <Defs>
            <Pattern
              id={pattern}
              width={PAPER_CELL}
              height={PAPER_CELL}
              patternUnits="userSpaceOnUse"
            >
              <Circle cx={PAPER_CELL / 2} cy={PAPER_CELL / 2} r={1.2} fill={dotColor} />
            </Pattern>
          </Defs>
          <Rect width="100%" height="100%" fill={`url(#${pattern})`} />
        </Svg>
      </Animated.View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  paper: { flex: 1, overflow: 'hidden' },
  dots: { position: 'absolute', top: -24, bottom: -24, left: 0, right: 0, pointerEvents: 'none' },
})

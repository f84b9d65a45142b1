import { EASING_BEZIERS } from '@fendles/design/motion/motion'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import type { Tab } from './tabs'

const GLYPH_SIZE = 22
const MARK_SIZE = 44
const MOVE = { duration: 220, easing: Easing.bezier(...EASING_BEZIERS.easeOut) }

type Props = { tabs: Tab[]; active: string | undefined; onSelect(route: string): void }

export function TabPill({ tabs, active, onSelect }: Props) {
  const { color, sheet } = useTheme()
  const activeIndex = tabs.findIndex(({ route }) => route === active)
  const mark = useSharedValue(activeIndex)
  // Moves the marker immediately, even if rendering the screen takes a moment.
  const select = (route: string, index: number) => {
    mark.set(withTiming(index, MOVE))
    onSelect(route)
  }
  useEffect(() => {
    mark.set(withTiming(activeIndex, MOVE))
  }, [activeIndex, mark])
  const moving = useAnimatedStyle(() => ({
    transform: [{ translateX: `${100 * mark.get()}%` }],
  }))
  return (
    <View style={[styles.float, sheet.shadow]}>
      <View
        role="tablist"
        aria-label="Main navigation"
        style={[
          styles.pill,
          sheet.shadowTight,
          { backgroundColor: sheet.backgroundColor, borderColor: color.hairlineOnCard },
        ]}
      >
        <View style={styles.slots}>
          <Animated.View
            style={[styles.slot, styles.mark, { width: `${100 / tabs.length}%` }, moving]}
          >
            <View style={[styles.circle, { backgroundColor: color.accentSoft }]} />
          </Animated.View>
          {tabs.map(({ route, label, glyph: Drawing }, index) => {
            const isActive = route === active
            return (
              <PlainPressable
                key={route}
                target="glyph"
                role="tab"
                aria-label={label}
                aria-selected={isActive}
                testID={`tab-${route}`}
                onPress={() => select(route, index)}
                style={styles.slot}
              >
                <Drawing
                  active={isActive}
                  color={isActive ? color.accent : color.tertiary}
                  size={GLYPH_SIZE}
                />
              </PlainPressable>
            )
          })}
        </View>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  float: { flex: 1, borderRadius: radius.pill },
  pill: {
    height: size.tabPill,
    borderRadius: radius.pill,
    borderWidth: 1,
    paddingHorizontal: space.s2,
  },
  slots: { flex: 1, flexDirection: 'row' },
  slot: { flex: 1, alignItems: 'center', justifyContent: 'center', borderRadius: radius.pill },
  mark: { position: 'absolute', top: 0, bottom: 0, left: 0, pointerEvents: 'none' },
  circle: { width: MARK_SIZE, height: MARK_SIZE, borderRadius: MARK_SIZE / 2 },
})

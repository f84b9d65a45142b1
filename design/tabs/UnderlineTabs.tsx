import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import type { DesignTheme } from '../theme/designTheme'
import { space } from '../tokens'
import { TabWord } from './TabWord'
import { UNDERLINE_THICKNESS, underlineGeometry } from './underline'
import { underlineTabsLayout } from './underlineTabsLayout'
import { useUnderlineTabsMeasure } from './useUnderlineTabsMeasure'

type Tab<Key extends string> = { key: Key; label: string; hint?: string }

type Props<Key extends string> = {
  theme: DesignTheme
  tabs: readonly Tab<Key>[]
  /** Where the pager is: 0 with the first list in view, 1.5 half-way between the second and third. */
  position: SharedValue<number>
  /** The list in view, for screen readers; what is drawn follows `position` alone. */
  selected: Key
  onPress(key: Key): void
  testID?: string
}

const GAP = space.s6
const MIN_GAP = space.s3

/** Words over a pager of lists. The underline travels with the pager, also under the finger. */
export function UnderlineTabs<Key extends string>(props: Props<Key>) {
  const { theme, tabs, position, selected, onPress, testID } = props
  const { frames, rowWidth, tabWidths, onRowLayout, onTabLayout } = useUnderlineTabsMeasure(
    tabs.length,
  )
  const { gap, wrap } = underlineTabsLayout({
    gap: GAP,
    minGap: MIN_GAP,
    rowWidth,
    tabWidths: tabs.map(({ key }) => tabWidths[key] ?? null),
  })
  const underline = useAnimatedStyle(() => underlineGeometry(frames.get(), position.get()))
  return (
    <View
      role="tablist"
      testID={testID}
      onLayout={onRowLayout}
      style={[styles.row, { columnGap: gap }, wrap && styles.wrap]}
    >
      {/* Browsers measure anew only what changes its size, so tabs that move are mounted anew. */}
      {tabs.map(({ key, label, hint }, index) => (
        <FeedbackPressable
          key={`${key} ${wrap} ${gap}`}
          target="row"
          role="tab"
          aria-selected={key === selected}
          accessibilityHint={hint}
          testID={testID && `${testID}-${key}`}
          onLayout={(event) => onTabLayout(key, index, event)}
          onPress={() => onPress(key)}
          style={styles.tab}
        >
          <TabWord
            {...{ theme, label, index, position }}
            count={tabs.length}
            testID={testID && `${testID}-${key}`}
          />
        </FeedbackPressable>
      ))}
      <Animated.View style={[styles.underline, { backgroundColor: theme.color.ink }, underline]} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row' },
  wrap: { flexWrap: 'wrap' },
  tab: { paddingTop: 10, paddingBottom: 11, outlineOffset: 2 },
  underline: {
    position: 'absolute',
    height: UNDERLINE_THICKNESS,
    borderRadius: UNDERLINE_THICKNESS / 2,
    pointerEvents: 'none',
  },
})

import { useLayoutEffect, useRef, useState } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import { TabWord } from './TabWord'
import { UNDERLINE_THICKNESS, underlineGeometry } from './underline'
import { underlineTabsLayout } from './underlineTabsLayout'
import { useFrames } from './useFrames'

type Tab<Key extends string> = { key: Key; label: string; hint?: string }

type Props<Key extends string> = {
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
  const { tabs, position, selected, onPress, testID } = props
  const { ink } = useTheme().color
  const row = useRef<HostInstance>(null)
  const [rowWidth, setRowWidth] = useState<number | null>(null)
  const measureRow = () => {
    // What isn't shown has no size, and keeps the one it had.
    if (row.current && row.current.offsetWidth > 0) setRowWidth(row.current.offsetWidth)
  }
  // Before the first frame is drawn, else tabs that don't fit jump onto two lines.
  useLayoutEffect(measureRow)
  const { frames, measure, childRef } = useFrames(tabs.map(({ key }) => key))
  const { gap, wrap } = underlineTabsLayout({
    gap: GAP,
    minGap: MIN_GAP,
    rowWidth,
    tabWidths: frames?.map(({ width }) => width) ?? null,
  })
  const underline = useAnimatedStyle(() => underlineGeometry(frames ?? [], position.get()))
  return (
    <View
      ref={row}
      role="tablist"
      testID={testID}
      onLayout={() => {
        measureRow()
        measure()
      }}
      style={[styles.row, { columnGap: gap }, wrap && styles.wrap]}
    >
      {tabs.map(({ key, label, hint }, index) => (
        <PlainPressable
          key={key}
          ref={childRef(key)}
          target="row"
          role="tab"
          aria-selected={key === selected}
          accessibilityHint={hint}
          testID={testID && `${testID}-${key}`}
          onLayout={measure}
          onPress={() => onPress(key)}
          style={styles.tab}
        >
          <TabWord
            label={label}
            index={index}
            position={position}
            count={tabs.length}
            testID={testID && `${testID}-${key}`}
          />
        </PlainPressable>
      ))}
      <Animated.View style={[styles.underline, { backgroundColor: ink }, underline]} />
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

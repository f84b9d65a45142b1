import { useLayoutEffect, useRef, useState } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import { TabLabel } from './TabLabel'
import { UNDERLINE_THICKNESS, underlineGeometry } from './underline'
import { underlineTabsLayout } from './underlineTabsLayout'
import { useFrames } from './useFrames'

type Tab<Key extends string> = { key: Key; label: string; hint?: string }

type Props<Key extends string> = {
  /** What the tabs choose, for screen readers. */
  label: string
  tabs: readonly Tab<Key>[]
  /** The position of the pager: 0 for the first list, 1.5 for half-way between the second and third. */
  position: SharedValue<number>
  /** The selected tab, for screen readers. The visuals only depend on `position`. */
  selected: Key
  onPress(key: Key): void
  testID?: string
}

const GAP = space.s6
const MIN_GAP = space.s3

/** The tabs above a pager of lists. The underline follows the pager, even while it is being dragged. */
export function UnderlineTabs<Key extends string>(props: Props<Key>) {
  const { label: listLabel, tabs, position, selected, onPress, testID } = props
  const { ink } = useTheme().color
  const row = useRef<HostInstance>(null)
  const [rowWidth, setRowWidth] = useState<number | null>(null)
  const measureRow = () => {
    // A hidden row has no size, so keep the last one.
    if (row.current && row.current.offsetWidth > 0) setRowWidth(row.current.offsetWidth)
  }
  // Measured before the first paint. Otherwise people would see tabs jump to a second line.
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
      aria-label={listLabel}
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
          <TabLabel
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
  // As wide as its parent, to measure how much room the tabs have.
  row: { flexDirection: 'row', alignSelf: 'stretch' },
  wrap: { flexWrap: 'wrap' },
  tab: { paddingTop: 10, paddingBottom: 11, outlineOffset: 2 },
  underline: {
    position: 'absolute',
    height: UNDERLINE_THICKNESS,
    borderRadius: UNDERLINE_THICKNESS / 2,
    pointerEvents: 'none',
  },
})

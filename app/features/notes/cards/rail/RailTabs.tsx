import { AppText } from '@fendles/design'
import { SideStrip } from '@fendles/design/lists/SideStrip'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useFrames } from '@fendles/design/tabs/useFrames'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, size, space } from '@fendles/design/tokens'
import { type Ref, useEffect, useRef, useState } from 'react'
import { type HostInstance, type ScrollViewInstance, StyleSheet } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import type { NoteCardTab } from '../noteCardTabs'

type Props = {
  tabs: readonly NoteCardTab[]
  /** The index of the visible card. */
  page: number
  /** The scroll position in cards: 1.5 is halfway between the second and the third card. */
  position: SharedValue<number>
  onPress(page: number): void
}

/** Keeps the tab of the visible card in view. */
export function RailTabs({ tabs, page, position, onPress }: Props) {
  const row = useRef<ScrollViewInstance>(null)
  const [width, setWidth] = useState(0)
  const isPlaced = useRef(false)
  const { frames, measure, childRef } = useFrames(tabs.map(({ kind }) => kind))
  const tabFrame = frames?.[page]
  useEffect(() => {
    if (!tabFrame || width === 0) return
    const left = tabFrame.left - (width - tabFrame.width) / 2
    row.current?.scrollTo({ x: Math.max(0, left), animated: isPlaced.current })
    isPlaced.current = true
  }, [tabFrame, width])
  return (
    <SideStrip
      ref={row}
      role="tablist"
      aria-label="Cards"
      onLayout={({ nativeEvent }) => {
        setWidth(nativeEvent.layout.width)
        measure()
      }}
      contentContainerStyle={styles.row}
    >
      {tabs.map((tab, index) => (
        <RailTab
          key={tab.kind}
          ref={childRef(tab.kind)}
          tab={tab}
          index={index}
          position={position}
          isSelected={index === page}
          onLayout={measure}
          onPress={() => onPress(index)}
        />
      ))}
    </SideStrip>
  )
}

type TabProps = {
  ref: Ref<HostInstance>
  tab: NoteCardTab
  index: number
  position: SharedValue<number>
  isSelected: boolean
  onLayout(): void
  onPress(): void
}

function RailTab({ ref, tab, index, position, isSelected, onLayout, onPress }: TabProps) {
  const { accentSoft, hairline } = useTheme().color
  const breathing = useWorkingBreath(tab.isWorking)
  // The highlight follows the finger during a swipe.
  const fill = useAnimatedStyle(() => ({
    opacity: Math.max(0, 1 - Math.abs(position.get() - index)),
  }))
  return (
    <PlainPressable
      ref={ref}
      target="chip"
      role="tab"
      aria-selected={isSelected}
      onLayout={onLayout}
      onPress={onPress}
      style={[styles.tab, { borderColor: hairline }]}
      testID={`rail-tab-${tab.kind}`}
    >
      <Animated.View style={[styles.fill, { backgroundColor: accentSoft }, fill]} />
      <Animated.View style={breathing}>
        <AppText type="footnote" numberOfLines={1}>
          {tab.label}
        </AppText>
      </Animated.View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  // This padding leaves room for the keyboard focus ring.
  row: { gap: space.s2, paddingHorizontal: layout.gutter, paddingVertical: space.s1 },
  tab: {
    minHeight: size.chip,
    // A site's name can be wider than the window, which would hide the other tabs.
    maxWidth: 240,
    justifyContent: 'center',
    paddingHorizontal: space.s3,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  fill: {
    ...StyleSheet.absoluteFill,
    margin: -1,
    borderRadius: radius.pill,
    pointerEvents: 'none',
  },
})

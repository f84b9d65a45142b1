import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { type Capture, CaptureLayer } from '../capture/CaptureLayer'
import { useFootSignal } from '../chrome/footSignal'
import { focusedFrameHideSignal } from '../chrome/frameChrome'
import { screenColumn } from '../chrome/screenColumn'
import { useDrawnHide } from '../chrome/useDrawnHide'
import type { Height } from '../chrome/useHeight'
import { useMaterial } from '../chrome/useMaterial'
import { useTakesTouches } from '../chrome/useTakesTouches'
import { SyncStrip, type SyncStripState } from './SyncStrip'
import { TabPill } from './TabPill'
import type { Tab } from './tabs'

/** The minimum space below the tab bar, for the phone's home gesture. */
export const HOME_INDICATOR_ZONE = 34

const FADE_HEIGHT = 48

export type TabBarProps = {
  tabs: Tab[]
  active: string | undefined
  onSelect(route: string): void
  strip?: SyncStripState | null
  capture?: Capture
  /** Measures the bar. Screens leave that much room for it at the bottom. */
  room: Height
}

/** Drawn on top of the content. Hides together with the current screen's header. */
export function TabBar({ tabs, active, onSelect, strip = null, capture, room }: TabBarProps) {
  useFootSignal(room.height)
  const safeArea = useSafeAreaInsets()
  const reduced = useReducedMotion()
  const material = useMaterial(FADE_HEIGHT)
  const paddingBottom = Math.max(safeArea.bottom, HOME_INDICATOR_ZONE)
  // Keeps the hidden buttons inside the window. Otherwise, browsers would scroll the page when one
  // of them gets the focus.
  const travel = reduced ? 0 : paddingBottom
  const hidden = useDrawnHide(focusedHide)
  const takesTouches = useTakesTouches(hidden)
  // Leaves room for the capture button when it is shown without tabs.
  const minHeight = capture ? paddingBottom + size.tabPill : undefined
  const sliding = useAnimatedStyle(() => ({
    opacity: 1 - hidden.get(),
    // The scale of 0 prevents the hidden bar from receiving touches in browsers.
    transform: [{ translateY: travel * hidden.get() }, { scale: hidden.get() === 1 ? 0 : 1 }],
  }))
  return (
    <Animated.View
      style={[styles.layer, sliding, !takesTouches && styles.untouchable]}
      // Shows the hidden bar when the keyboard focus reaches it.
      onFocus={() => focusedFrameHideSignal.set(0)}
    >
      {tabs.length > 1 && (
        <View style={[styles.behind, material, { height: paddingBottom + size.tabPill / 2 }]} />
      )}
      <View {...room.props} style={[styles.bar, { paddingBottom, minHeight }]}>
        {strip && <SyncStrip state={strip} />}
        {tabs.length > 1 && (
          <View style={styles.row}>
            <TabPill tabs={tabs} active={active} onSelect={onSelect} />
            {capture && <View style={styles.captureRoom} />}
          </View>
        )}
      </View>
      {capture && <CaptureLayer {...capture} bottom={paddingBottom} />}
    </Animated.View>
  )
}

function focusedHide(): number {
  'worklet'
  return focusedFrameHideSignal.get()
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', left: 0, right: 0, bottom: 0, pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
  behind: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    // The same gradient as below headers, flipped.
    transform: [{ scaleY: -1 }],
    pointerEvents: 'none',
  },
  bar: {
    ...screenColumn,
    paddingTop: space.s2,
    paddingHorizontal: layout.gutter,
    gap: space.s1,
    justifyContent: 'flex-end',
    pointerEvents: 'box-none',
  },
  captureRoom: { width: size.capture },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    minHeight: size.tabPill,
    pointerEvents: 'box-none',
  },
})

import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { layout, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { type Capture, CaptureLayer } from '../capture/CaptureLayer'
import { useFootSignal } from '../chrome/footSignal'
import { focusedFrameHideSignal } from '../chrome/frameChrome'
import { MaterialFill } from '../chrome/MaterialFill'
import { screenColumn } from '../chrome/screenColumn'
import { useDrawnHide } from '../chrome/useDrawnHide'
import type { Height } from '../chrome/useHeight'
import { useTakesTouches } from '../chrome/useTakesTouches'
import { SyncStrip, type SyncStripState } from './SyncStrip'
import { TabPill } from './TabPill'
import type { Tab } from './tabs'

/** The least that is kept free below the pill, for the gesture that leaves the app. */
export const HOME_INDICATOR_ZONE = 34

/** Content fades away behind the pill, over this height. */
const FADE = 48

export type TabBarProps = {
  tabs: Tab[]
  active: string | undefined
  onSelect(route: string): void
  /** Says above the tabs why the library may be behind. */
  strip?: SyncStripState | null
  /** What the button at the end of the row captures; without it there is no button. */
  capture?: Capture
  /** Tells the screens how much of them the bar covers. */
  room: Height
}

/** Floats over the foot of the tab screens, and hides with the chrome of the one in front. */
export function TabBar({ tabs, active, onSelect, strip = null, capture, room }: TabBarProps) {
  useFootSignal(room.height)
  const safeArea = useSafeAreaInsets()
  const reduced = useReducedMotion()
  const paddingBottom = Math.max(safeArea.bottom, HOME_INDICATOR_ZONE)
  // No further than the window's edge: a browser would scroll the page to a tab that the keyboard
  // reaches beyond it.
  const travel = reduced ? 0 : paddingBottom
  const hidden = useDrawnHide(focusedHide)
  const takesTouches = useTakesTouches(hidden)
  // Screens end above the capture button, also while it stands there alone.
  const minHeight = capture ? paddingBottom + size.tabPill : undefined
  const sliding = useAnimatedStyle(() => ({
    opacity: 1 - hidden.get(),
    // In browsers, what lies deeper would still take touches.
    transform: [{ translateY: travel * hidden.get() }, { scale: hidden.get() === 1 ? 0 : 1 }],
  }))
  return (
    <Animated.View
      style={[styles.layer, sliding, !takesTouches && styles.untouchable]}
      // The keyboard reaches what scrolling has hidden, and brings it back.
      onFocus={() => focusedFrameHideSignal.set(0)}
    >
      {tabs.length > 1 && (
        <View style={[styles.material, { height: paddingBottom + size.tabPill / 2 }]}>
          <MaterialFill fade={FADE} />
        </View>
      )}
      <View {...room.props} style={[styles.bar, { paddingBottom, minHeight }]}>
        {strip && <SyncStrip state={strip} />}
        {/* A single place is no choice. */}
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
  material: {
    position: 'absolute',
    left: 0,
    right: 0,
    bottom: 0,
    // It is the material that lies under titles, upside down.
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

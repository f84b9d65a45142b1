import { AppText, HeaderControl } from '@fendles/design'
import { CaretLeftIcon } from '@fendles/design/glyphs/icons'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import type { Href } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { type SharedValue, useAnimatedStyle } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { leaveScreen } from '../navigation/leaveScreen'
import { FrameMaterial } from './FrameMaterial'
import { type FrameChrome, showFrame } from './frameChrome'
import { screenColumn } from './screenColumn'
import { useDrawnHide } from './useDrawnHide'
import type { Height } from './useHeight'
import { useTakesTouches } from './useTakesTouches'

/** Browsers have no status bar whose room would keep a title off the window's edge. */
const MIN_TOP_PADDING = space.s3

export type FrameHeader = {
  /** The words of the large title, or what stands in its place. */
  title: ReactNode
  /** The way here, over the title: small words, or what stands in their place. */
  eyebrow?: ReactNode
  /** Gives the screen a back control, which leads here when there is nothing to go back to. */
  back?: Href
  /** Round buttons at the end of the title row: `HeaderControl`, `HeaderCircles`. */
  controls?: ReactNode
  /** Stands under the title row and hides with it: what sorts and filters a list. */
  band?: ReactNode
  /** The title stands in the content, and the bar repeats it once that has passed its `end`. */
  titleInContent?: { text: string; end: SharedValue<number> }
}

type Props = FrameHeader & { chrome: FrameChrome; bar: Height; titleRow: Height }

/**
 * The title row, which hides, under a bar, which stays. The bar holds the controls of a screen that
 * one goes back from; on a tab's first screen it is no more than the room of the phone's status bar.
 */
export function FrameTop({ title, eyebrow, back, controls, band, ...frame }: Props) {
  const { chrome, bar, titleRow, titleInContent } = frame
  const { top: safeTop } = useSafeAreaInsets()
  const hidden = useDrawnHide(() => {
    'worklet'
    return chrome.hide.get().progress
  })
  const barHeight = bar.height
  const passed = useDrawnHide(() => {
    'worklet'
    const end = titleInContent?.end.get() ?? Number.POSITIVE_INFINITY
    return chrome.scroll.get().y + barHeight > end ? 1 : 0
  })
  const isPushed = back !== undefined
  return (
    // The keyboard reaches what scrolling has hidden, and brings it back.
    <View style={styles.layer} onFocus={() => showFrame(chrome)}>
      <FrameMaterial chrome={chrome} hidden={hidden} titleRowHeight={titleRow.height} />
      <View {...bar.props} style={{ paddingTop: Math.max(safeTop, MIN_TOP_PADDING) }}>
        {isPushed && (
          <View style={[styles.row, styles.bar]}>
            <HeaderControl
              glyph={CaretLeftIcon}
              label="Back"
              onPress={() => leaveScreen(back)}
              testID="frame-back"
            />
            {titleInContent ? (
              <BarTitle hidden={passed}>{titleInContent.text}</BarTitle>
            ) : (
              <BarTitle hidden={hidden}>{title}</BarTitle>
            )}
            {controls}
          </View>
        )}
      </View>
      {!titleInContent && (
        <HidingRow hidden={hidden} height={titleRow}>
          <View style={[styles.row, styles.titleRow, isPushed && styles.underBar]}>
            <View style={styles.title}>
              {typeof eyebrow === 'string' ? <Eyebrow>{eyebrow}</Eyebrow> : eyebrow}
              {typeof title === 'string' ? <LargeTitle>{title}</LargeTitle> : title}
            </View>
            {!isPushed && controls}
          </View>
          {band && <View style={[styles.row, styles.band]}>{band}</View>}
        </HidingRow>
      )}
    </View>
  )
}

type Hidden = { hidden: SharedValue<number> }

/** Slides up under the bar and fades as its screen's chrome hides. */
function HidingRow({ hidden, height, children }: Hidden & { height: Height; children: ReactNode }) {
  const reduced = useReducedMotion()
  const takesTouches = useTakesTouches(hidden)
  const travel = reduced ? 0 : height.height
  const sliding = useAnimatedStyle(() => ({
    opacity: 1 - hidden.get(),
    transform: [{ translateY: -travel * hidden.get() }],
  }))
  return (
    <View {...height.props} style={styles.window}>
      <Animated.View style={[sliding, !takesTouches && styles.untouchable]}>
        {children}
      </Animated.View>
    </View>
  )
}

/** The title again, small, while the large one is hidden. */
function BarTitle({ hidden, children }: Hidden & { children: ReactNode }) {
  const fading = useAnimatedStyle(() => ({ opacity: Math.max(0, 2 * hidden.get() - 1) }))
  return (
    <Animated.View aria-hidden style={[styles.barTitle, fading]}>
      {typeof children === 'string' && (
        <AppText type="headline" numberOfLines={1}>
          {children}
        </AppText>
      )}
    </Animated.View>
  )
}

function LargeTitle({ children }: { children: string }) {
  return (
    <AppText type="largeTitle" role="heading" aria-level={1}>
      {children}
    </AppText>
  )
}

function Eyebrow({ children }: { children: string }) {
  const { tertiary } = useTheme().color
  return (
    <AppText color={tertiary} style={textStyles.countEyebrow}>
      {children}
    </AppText>
  )
}

const styles = StyleSheet.create({
  layer: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    // It comes first for the keyboard and screen readers, and lies over the content all the same.
    zIndex: 1,
    pointerEvents: 'box-none',
  },
  row: {
    ...screenColumn,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.gutter,
  },
  bar: { paddingVertical: space.s2 },
  barTitle: { flex: 1, pointerEvents: 'none' },
  window: { overflow: 'hidden', pointerEvents: 'box-none' },
  untouchable: { pointerEvents: 'none' },
  titleRow: { paddingTop: space.s2, paddingBottom: space.s3 },
  underBar: { paddingTop: 0 },
  band: { paddingBottom: space.s2 },
  title: { flex: 1 },
})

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
import { leaveScreen } from '../navigation/leaveScreen'
import { FrameMaterial } from './FrameMaterial'
import { type FrameChrome, showFrame } from './frameChrome'
import { screenColumn } from './screenColumn'
import { useDrawnHide } from './useDrawnHide'
import type { Height } from './useHeight'
import { useTakesTouches } from './useTakesTouches'
import { useTopPadding } from './useTopPadding'

/** If the title isn't a text, the page also needs a `name`, for the bar, screen readers and the browser's history. */
type Title = { title: string; name?: undefined } | { title: ReactNode; name: string }

export type FrameHeader = Title & {
  /** Above the title. */
  eyebrow?: ReactNode
  /** Adds a back button. It leads to this page if there is no history. */
  back?: Href
  /** Buttons such as `HeaderControl` or `HeaderCircles`, beside the title, or in the bar if there is a back button. */
  controls?: ReactNode
  /** A row below the title that hides with it, such as the filters of a list. */
  band?: ReactNode
  /** For screens whose title is part of the content: the bar shows it after the content has scrolled past this point. */
  titleEnd?: SharedValue<number>
}

type Props = FrameHeader & { chrome: FrameChrome; bar: Height; titleRow: Height; bandRow: Height }

/**
 * The header: a bar that always stays, and a title row that hides while scrolling. The bar contains the back button;
 * on the first screen of a tab it is only as high as the phone's status bar.
 */
export function FrameTop({ title, name, eyebrow, back, controls, band, ...frame }: Props) {
  const { chrome, bar, titleRow, bandRow, titleEnd } = frame
  const paddingTop = useTopPadding()
  const hidden = useDrawnHide(() => {
    'worklet'
    return chrome.hide.get().progress
  })
  const barHeight = bar.height
  const passed = useDrawnHide(() => {
    'worklet'
    const end = titleEnd?.get() ?? Number.POSITIVE_INFINITY
    return chrome.scroll.get().y + barHeight > end ? 1 : 0
  })
  const isPushed = back !== undefined
  return (
    // Shows the hidden header when the keyboard focus reaches it.
    <View testID="frame-top" style={styles.layer} onFocus={() => showFrame(chrome)}>
      <FrameMaterial chrome={chrome} hidden={hidden} titleRowHeight={titleRow.height} />
      <View {...bar.props} style={{ paddingTop }}>
        {isPushed && (
          <View style={[styles.row, styles.bar]}>
            <HeaderControl
              glyph={CaretLeftIcon}
              label="Back"
              onPress={() => leaveScreen(back)}
              testID="frame-back"
            />
            <BarTitle hidden={titleEnd ? passed : hidden}>{name ?? title}</BarTitle>
            {controls}
          </View>
        )}
      </View>
      {!titleEnd && (
        <HidingRow hidden={hidden} height={titleRow}>
          <View style={[styles.row, styles.titleRow, isPushed && styles.underBar]}>
            <View style={styles.title}>
              {typeof eyebrow === 'string' ? <Eyebrow>{eyebrow}</Eyebrow> : eyebrow}
              {typeof title === 'string' ? <LargeTitle>{title}</LargeTitle> : title}
            </View>
            {!isPushed && controls}
          </View>
          {band && (
            <View {...bandRow.props} style={[styles.row, styles.band]}>
              {band}
            </View>
          )}
        </HidingRow>
      )}
    </View>
  )
}

/** `hidden` is 0 while the large title is visible, and 1 when it is hidden. */
type Hidden = { hidden: SharedValue<number> }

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

function BarTitle({ hidden, children }: Hidden & { children: string }) {
  const fading = useAnimatedStyle(() => ({ opacity: Math.max(0, 2 * hidden.get() - 1) }))
  return (
    <Animated.View aria-hidden style={[styles.barTitle, fading]}>
      <AppText type="headline" numberOfLines={1}>
        {children}
      </AppText>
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
    // The header comes first for the focus order, so the content would otherwise cover it.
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

import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { MovingSurfaceContext } from '@fendles/app/parts/editor/host/movingSurface'
import { Ground } from '@fendles/design/Ground'
import { useTheme } from '@fendles/design/theme/useTheme'
import { type ReactNode, useRef } from 'react'
import { type HostInstance, StyleSheet, useWindowDimensions } from 'react-native'
import Animated, {
  type DerivedValue,
  useAnimatedStyle,
  useDerivedValue,
} from 'react-native-reanimated'
import { SHEET_CORNER_RADIUS, type SheetFrame } from './sheetGeometry'

type Props = {
  frame: DerivedValue<SheetFrame>
  /** How far everything is moved down, in points. */
  sunk: DerivedValue<number>
  opacity: DerivedValue<number>
  /** The maximum visible height of the text. Null means all of it. */
  visibleHeight: number | null
  /** The handle for pulling the sheet. */
  band: ReactNode
  children: ReactNode
}

/**
 * The sheet shows a part of the page, which is laid out in its full size from the start. That way the line breaks
 * don't change while the sheet grows.
 */
export function SheetPaper({ frame, sunk, opacity, visibleHeight, band, children }: Props) {
  const { sheet } = useTheme()
  const { width } = useWindowDimensions()
  /** In a wide window the sheet is centred, and widens as it grows. */
  const margin = Math.max(0, (width - screenColumn.maxWidth) / 2)
  const view = useRef<HostInstance>(null)
  const shift = useDerivedValue(() => frame.get().pageShift + sunk.get())
  const coveredFrom = useDerivedValue(() => frame.get().coveredFrom + sunk.get())
  const isUntouchable = useDerivedValue(() => opacity.get() < 1)
  const surface = { view, shift, coveredFrom, opacity, isUntouchable, visibleHeight }

  const frameStyle = useAnimatedStyle(() => {
    const { top, growth } = frame.get()
    const side = margin * (1 - growth)
    return { left: side, right: side, transform: [{ translateY: top + sunk.get() }] }
  })
  const corners = useAnimatedStyle(() => {
    // A page that is being pulled down has rounded corners again.
    const radius = Math.max(frame.get().cornerRadius, Math.min(sunk.get(), SHEET_CORNER_RADIUS))
    return { borderTopLeftRadius: radius, borderTopRightRadius: radius }
  })
  const page = useAnimatedStyle(() => {
    const { top, growth, pageShift } = frame.get()
    return { left: -margin * (1 - growth), transform: [{ translateY: pageShift - top }] }
  })
  const ground = useAnimatedStyle(() => ({ opacity: frame.get().groundOpacity }))
  const grab = useAnimatedStyle(() => ({ opacity: frame.get().grabOpacity }))
  return (
    <Animated.View
      style={[
        styles.fill,
        sheet.shadow,
        { backgroundColor: sheet.backgroundColor },
        corners,
        frameStyle,
      ]}
    >
      <Animated.View style={[styles.fill, styles.cut, corners]}>
        <Animated.View style={[styles.fill, ground]}>
          <Ground />
        </Animated.View>
        {/* The width isn't animated, so that the page is laid out immediately when the window is resized. */}
        <Animated.View ref={view} style={[styles.page, { width }, page]}>
          <MovingSurfaceContext value={surface}>{children}</MovingSurfaceContext>
        </Animated.View>
      </Animated.View>
      <Animated.View style={[styles.band, grab]}>{band}</Animated.View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  fill: { position: 'absolute', top: 0, left: 0, right: 0, bottom: 0 },
  page: { position: 'absolute', top: 0, bottom: 0 },
  // A separate view clips the content, because clipping on the sheet itself would also cut off its shadow.
  cut: { overflow: 'hidden' },
  band: { position: 'absolute', top: 0, left: 0, right: 0, pointerEvents: 'box-none' },
})

import { duration } from '@fendles/design/motion/motion'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, {
  type SharedValue,
  useAnimatedReaction,
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
  withTiming,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'

type PagerState = {
  /** The page in view. */
  page: number
  /** The same on its way: 1.5 is half-way between the second and the third page. */
  position: SharedValue<number>
  goTo(page: number): void
  /** Goes there without being seen to, where pages have come or gone before the one in view. */
  jumpTo(page: number): void
}

type Asked = { page: number; atOnce: boolean }

type PagerControl = PagerState & { setPage(page: number): void; asked: Asked | null }

/** The state of a `Pager`, for its screen's title too: `UnderlineTabs` follow `position`. */
export function usePager(firstPage = 0): PagerControl {
  const [page, setPage] = useState(firstPage)
  const [asked, setAsked] = useState<Asked | null>(null)
  const position = useSharedValue(firstPage)
  return {
    page,
    setPage,
    position,
    asked,
    goTo: (next) => setAsked({ page: next, atOnce: false }),
    jumpTo: (next) => setAsked({ page: next, atOnce: true }),
  }
}

type Props = {
  pager: PagerControl
  pages: ReactNode[]
  /** Names of the pages, where others may come before them. Without it a page is its place. */
  names?: readonly string[]
  /** Of each page. Without it they are as wide as the window. */
  width?: number
  /** Where there are too many to draw: how many in all, and the place of the first of `pages`. */
  among?: { count: number; first: number }
}

/** Pages side by side that one swipes through. */
export function Pager({ pager, pages, names, width: ownWidth, among }: Props) {
  const { page, setPage, position, asked } = pager
  const window = useWindowDimensions()
  const width = ownWidth ?? window.width
  const reduced = useReducedMotion()
  const scroll = useRef<Animated.ScrollView>(null)
  const shown = useSharedValue(1)
  const pageNow = useRef(page)
  const [startOffset] = useState(page * width)

  useEffect(() => {
    pageNow.current = page
  }, [page])
  useEffect(() => {
    if (asked === null) return
    // Also for a page that was asked for before the pages were there.
    pageNow.current = asked.page
    scroll.current?.scrollTo({ x: asked.page * width, animated: !reduced && !asked.atOnce })
    if (!reduced || asked.atOnce) return
    shown.set(0)
    shown.set(withTiming(1, { duration: duration.fadeIn }))
  }, [asked, width, reduced, shown])
  // In a window of another width, the page in view begins elsewhere. Not a moment later, or the first
  // page would show before the one that the pager begins with.
  useLayoutEffect(() => {
    scroll.current?.scrollTo({ x: pageNow.current * width, animated: false })
  }, [width])

  const onScroll = useAnimatedScrollHandler(({ contentOffset, layoutMeasurement }) => {
    // Browsers tell once more where the pages stopped. Below another screen that is nowhere.
    if (layoutMeasurement.width > 0) position.set(contentOffset.x / width)
  })
  useAnimatedReaction(
    () => Math.round(position.get()),
    (next, before) => {
      // The first time too: a page that was asked for early is in view from the start.
      if (next !== before) scheduleOnRN(setPage, next)
    },
  )
  const fading = useAnimatedStyle(() => ({ opacity: shown.get() }))
  const first = among?.first ?? 0
  const strip = among && { width: among.count * width, paddingLeft: first * width }
  return (
    <Animated.ScrollView
      ref={scroll}
      horizontal
      pagingEnabled
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      scrollEventThrottle={16}
      onScroll={onScroll}
      style={[styles.fill, fading]}
      contentOffset={{ x: startOffset, y: 0 }}
      contentContainerStyle={[styles.pages, strip]}
    >
      {pages.map((content, at) => (
        <View
          key={names?.[at] ?? at}
          {...(first + at !== page && untouchable)}
          style={[styles.page, { width }]}
        >
          {content}
        </View>
      ))}
    </Animated.ScrollView>
  )
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  // As high as the pager and no higher, or a long list in a page would draw all its rows at once.
  pages: { height: '100%' },
  page: { height: '100%' },
})

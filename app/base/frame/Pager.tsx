import { duration } from '@fendles/design/motion/motion'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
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
  page: number
  /** The exact position while swiping: 1.5 is halfway between the second and third page. */
  position: SharedValue<number>
  goTo(page: number): void
  /** Without animation. */
  jumpTo(page: number): void
}

type PageRequest = { page: number; atOnce: boolean }

type PagerControl = PagerState & { setPage(page: number): void; request: PageRequest | null }

/** Separate from `Pager`, because tabs and headers follow `position` too. */
export function usePager(firstPage = 0): PagerControl {
  const [page, setPage] = useState(firstPage)
  const [request, setRequest] = useState<PageRequest | null>(null)
  const position = useSharedValue(firstPage)
  return {
    page,
    setPage,
    position,
    request,
    goTo: (next) => setRequest({ page: next, atOnce: false }),
    jumpTo: (next) => setRequest({ page: next, atOnce: true }),
  }
}

type Props = {
  pager: PagerControl
  pages: ReactNode[]
  /** React keys, needed if pages can be inserted before others. By default, the indexes. */
  names?: readonly string[]
  width?: number
  /** The total number of pages and the index of `pages[0]`, if `pages` is only a part of them. */
  among?: { count: number; first: number }
}

export function Pager({ pager, pages, names, width: ownWidth, among }: Props) {
  const { page, setPage, position, request } = pager
  const window = useWindowDimensions()
  const width = ownWidth ?? window.width
  const reduced = useReducedMotion()
  const scroll = useRef<Animated.ScrollView>(null)
  const opacity = useSharedValue(1)
  const pageNow = useRef(page)
  const [startOffset] = useState(page * width)
  /** Which width the pages on the screen have. `onScroll` is already replaced while new ones are being rendered. */
  const shownWidth = useSharedValue(width)

  useEffect(() => {
    pageNow.current = page
  }, [page])
  const turnTo = useEffectEvent(({ page: next, atOnce }: PageRequest) => {
    pageNow.current = next
    scroll.current?.scrollTo({ x: next * width, animated: !reduced && !atOnce })
    if (!reduced || atOnce) return
    opacity.set(0)
    opacity.set(withTiming(1, { duration: duration.fadeIn }))
  })
  useEffect(() => {
    if (request) turnTo(request)
  }, [request])
  // When the window's width changes, the scroll offset has to change before the next frame; otherwise the wrong page
  // would flash up.
  useLayoutEffect(() => {
    shownWidth.set(width)
    scroll.current?.scrollTo({ x: pageNow.current * width, animated: false })
  }, [width, shownWidth])

  const onScroll = useAnimatedScrollHandler(({ contentOffset, layoutMeasurement }) => {
    // Browsers report the final scroll position again, a moment later. If another screen covers the pager by then, they
    // report a width and position of 0, which would select the first page.
    if (layoutMeasurement.width > 0) position.set(contentOffset.x / shownWidth.get())
  })
  useAnimatedReaction(
    () => Math.round(position.get()),
    (next, before) => {
      // In the first run, `before` is null. Don't skip that run: the pager may already have
      // scrolled to a requested page.
      if (next !== before) scheduleOnRN(setPage, next)
    },
  )
  const fading = useAnimatedStyle(() => ({ opacity: opacity.get() }))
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
      {pages.map((content, index) => (
        <View
          key={names?.[index] ?? index}
          {...(first + index !== page && untouchable)}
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
  // Exactly the pager's height. If pages could grow, a long list would render all its rows at once.
  pages: { height: '100%' },
  page: { height: '100%' },
})

import { useNearestFrame } from '@fendles/app/base/frame/chrome/frameChrome'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import { AuthoredProse } from '@fendles/app/parts/documents/AuthoredProse'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { ProgressBar } from '@fendles/design/lists/ProgressBar'
import { type RefObject, useEffect, useEffectEvent, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type Animated from 'react-native-reanimated'
import { type SharedValue, useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { bookmarkAt, computeReadingProgress, scrollOffsetOf } from './readingBookmark'
import type { useReadingBookmark } from './useReadingBookmark'

type Props = {
  savedPosition: ReturnType<typeof useReadingBookmark>
  paragraphs: readonly string[]
  scroll: RefObject<Animated.ScrollView | null>
  /** Called once the text is at the bookmark, or at its top if there is none. */
  onPlaced(): void
  /** The reading progress, from 0 to 1. */
  fraction: SharedValue<number>
}

export function ArticleText({ savedPosition, paragraphs, scroll, onPlaced, fraction }: Props) {
  const { pinnedTop: covered } = useFrameInsets()
  const frame = useNearestFrame()
  const { bookmark, remember } = savedPosition
  const measured = useRef({ top: 0, height: 0, paragraphs: [] as number[] })
  const [isLaidOut, setIsLaidOut] = useState(false)
  const isPlaced = useRef(false)

  function layout() {
    const { top, height, paragraphs: tops } = measured.current
    return { starts: tops.map((y) => top + y), end: top + height }
  }

  function measure(): void {
    const { height, paragraphs: tops } = measured.current
    if (height > 0 && Object.keys(tops).length >= paragraphs.length) setIsLaidOut(true)
  }

  const openAtBookmark = useEffectEvent(() => {
    isPlaced.current = true
    if (bookmark) {
      const y = scrollOffsetOf(bookmark, { layout: layout(), covered })
      scroll.current?.scrollTo({ y, animated: false })
    }
    onPlaced()
  })
  // The bookmark is undefined while it is loading.
  const canOpen = isLaidOut && bookmark !== undefined
  useEffect(() => {
    if (canOpen) openAtBookmark()
  }, [canOpen])

  function follow(offsetY: number, viewportHeight: number): void {
    if (!isPlaced.current || viewportHeight === 0) return
    const text = layout()
    fraction.set(computeReadingProgress(offsetY, { viewportHeight, end: text.end }))
    remember(bookmarkAt(text, { offsetY, covered }))
  }
  useAnimatedReaction(
    () => frame.scroll.get(),
    ({ y, viewportHeight }) => scheduleOnRN(follow, y, viewportHeight),
  )

  return (
    <View
      testID="article-text"
      style={documentStyles.band}
      onLayout={({ nativeEvent: { layout: box } }) => {
        Object.assign(measured.current, { top: box.y, height: box.height })
        measure()
      }}
    >
      <AuthoredProse
        paragraphs={paragraphs}
        onPlace={(paragraph, y) => {
          measured.current.paragraphs[paragraph] = y
          measure()
        }}
      />
    </View>
  )
}

/** A separate component, so that scrolling redraws only this bar. */
export function ReadingProgressBar({ fraction }: { fraction: SharedValue<number> }) {
  const { pinnedTop } = useFrameInsets()
  const [percent, setPercent] = useState(0)
  useAnimatedReaction(
    () => Math.round(100 * fraction.get()),
    (newPercent) => scheduleOnRN(setPercent, newPercent),
  )
  return (
    <View style={[styles.bar, { top: pinnedTop }]}>
      <ProgressBar fraction={percent / 100} />
    </View>
  )
}

const styles = StyleSheet.create({
  // The header's background fades out just below the bar, and would cover it without `zIndex`.
  bar: { position: 'absolute', left: 0, right: 0, zIndex: 1, pointerEvents: 'none' },
})

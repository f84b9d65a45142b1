import type { ThingId } from '@fendles/core/ids/recordId'
import { type RefObject, useEffect, useEffectEvent, useRef } from 'react'
import { View } from 'react-native'
import type Animated from 'react-native-reanimated'
import { useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useNearestFrame } from '../../../../base/frame/chrome/frameChrome'
import { useFrameInsets } from '../../../../base/frame/chrome/useFrameInsets'
import { AuthoredProse } from '../../../../parts/documents/AuthoredProse'
import { documentStyles } from '../../../../parts/documents/documentStyles'
import { bookmarkAt, computeReadingProgress, offsetOf } from './readingBookmark'
import { useReadingBookmark } from './useReadingBookmark'

type Props = {
  thingId: ThingId
  paragraphs: readonly string[]
  scroll: RefObject<Animated.ScrollView | null>
  /** How much of it the person has read, from 0 to 1. */
  onRead(fraction: number): void
}

/** The whole text of an article, which opens where the person stopped reading. */
export function ArticleText({ thingId, paragraphs, scroll, onRead }: Props) {
  const { pinnedTop: covered } = useFrameInsets()
  const frame = useNearestFrame()
  const { bookmark, remember } = useReadingBookmark(thingId)
  const measured = useRef({ top: 0, height: 0, paragraphs: [] as number[] })
  const isPlaced = useRef(false)

  function layout() {
    const { top, height, paragraphs: places } = measured.current
    return { starts: places.map((y) => top + y), end: top + height }
  }

  function place(): void {
    const { height, paragraphs: places } = measured.current
    const isLaidOut = height > 0 && Object.keys(places).length >= paragraphs.length
    if (isPlaced.current || bookmark === undefined || !isLaidOut) return
    isPlaced.current = true
    if (!bookmark) return
    const y = offsetOf(bookmark, { layout: layout(), covered })
    scroll.current?.scrollTo({ y, animated: false })
  }
  const placeNow = useEffectEvent(place)
  useEffect(() => {
    if (bookmark !== undefined) placeNow()
  }, [bookmark])

  function follow(offsetY: number, viewportHeight: number): void {
    if (!isPlaced.current || viewportHeight === 0) return
    const text = layout()
    onRead(computeReadingProgress(offsetY, { viewportHeight, end: text.end }))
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
        place()
      }}
    >
      <AuthoredProse
        paragraphs={paragraphs}
        onPlace={(paragraph, y) => {
          measured.current.paragraphs[paragraph] = y
          place()
        }}
      />
    </View>
  )
}

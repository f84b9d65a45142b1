import type { Href } from 'expo-router'
import type { ReactNode, RefObject } from 'react'
import { StyleSheet } from 'react-native'
import type Animated from 'react-native-reanimated'
import { useSharedValue } from 'react-native-reanimated'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { TitleEndContext } from './titleEnd'

type Props = {
  /** Shown in the bar once the title on the page has scrolled out of view. */
  title: string
  /** Where the back button leads if there is no history. */
  back: Href
  controls?: ReactNode
  scroll?: RefObject<Animated.ScrollView | null>
  /** Hides the content until its layout is ready. */
  isOpening?: boolean
  /** The content begins behind the bar, for example with a photo. */
  reachesTop?: boolean
  /** Drawn over the document and the header. Doesn't scroll. */
  over?: ReactNode
  testID?: string
  /** Whether the page sets the side margins and the gaps between its sections. Otherwise, each section has its own. */
  hasMargins?: boolean
  /** The sections of the page. */
  children?: ReactNode
}

/** The page of a single thing. */
export function DocumentScreen({ title, children, ...props }: Props) {
  const { scroll, reachesTop, isOpening = false, hasMargins = false, ...frame } = props
  const titleEnd = useSharedValue(Number.POSITIVE_INFINITY)
  return (
    <ScreenFrame {...frame} title={title} titleEnd={titleEnd}>
      <TitleEndContext value={titleEnd}>
        <FrameScroll
          ref={scroll}
          reachesTop={reachesTop}
          style={[!hasMargins && styles.page, isOpening && styles.opening]}
        >
          {children}
        </FrameScroll>
      </TitleEndContext>
    </ScreenFrame>
  )
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: 0, gap: 0 },
  opening: { opacity: 0 },
})

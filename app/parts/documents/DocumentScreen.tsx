import type { Href } from 'expo-router'
import type { ReactNode, RefObject } from 'react'
import { StyleSheet } from 'react-native'
import type Animated from 'react-native-reanimated'
import { useSharedValue } from 'react-native-reanimated'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { TitleEndContext } from './titleEnd'

type Props = {
  /** Shown in the bar once the title in the content has been scrolled away. */
  title: string
  /** Where the back control leads when there is nothing to go back to. */
  back: Href
  /** Round buttons at the end of the bar. */
  controls?: ReactNode
  scroll?: RefObject<Animated.ScrollView | null>
  /** The content doesn't stand yet where it will, and shows in a moment. */
  isOpening?: boolean
  /** Begins with a picture, which lies under the bar too. */
  reachesTop?: boolean
  /** Lies over the content and stays where it is. */
  over?: ReactNode
  testID?: string
  /** Bands under each other, each with the page's margins in itself. */
  children?: ReactNode
}

/** The page of one thing, which reads like paper: its title scrolls away with its text. */
export function DocumentScreen({ title, children, ...props }: Props) {
  const { scroll, reachesTop, isOpening = false, over, ...frame } = props
  const titleEnd = useSharedValue(Number.POSITIVE_INFINITY)
  return (
    <ScreenFrame {...frame} title={null} titleInContent={{ text: title, end: titleEnd }}>
      <TitleEndContext value={titleEnd}>
        <FrameScroll
          ref={scroll}
          reachesTop={reachesTop}
          style={[styles.page, isOpening && styles.opening]}
        >
          {children}
        </FrameScroll>
        {over}
      </TitleEndContext>
    </ScreenFrame>
  )
}

const styles = StyleSheet.create({
  page: { paddingHorizontal: 0, gap: 0 },
  opening: { opacity: 0 },
})

import type { Href } from 'expo-router'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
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
  testID?: string
  /** Bands under each other, each with the page's margins in itself. */
  children?: ReactNode
}

/** The page of one thing, which reads like paper: its title scrolls away with its text. */
export function DocumentScreen({ title, back, controls, testID, children }: Props) {
  const titleEnd = useSharedValue(Number.POSITIVE_INFINITY)
  return (
    <ScreenFrame
      title={null}
      titleInContent={{ text: title, end: titleEnd }}
      {...{ back, controls, testID }}
    >
      <TitleEndContext value={titleEnd}>
        <FrameScroll style={styles.page}>{children}</FrameScroll>
      </TitleEndContext>
    </ScreenFrame>
  )
}

const styles = StyleSheet.create({ page: { paddingHorizontal: 0, gap: 0 } })

import { Ground } from '@fendles/design/Ground'
import { ListActions } from '@fendles/design/selection/listSelectionContext'
import { useIsFocused } from 'expo-router'
import { type ReactNode, useContext, useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { type FrameHeader, FrameTop } from './chrome/FrameTop'
import { FrameChromeContext, restFrame, useFrameChrome } from './chrome/frameChrome'
import { setHeaderFoot } from './chrome/headerFoot'
import { LowWindow } from './chrome/LowWindow'
import { FrameTopContext } from './chrome/useFrameInsets'
import { useHeight } from './chrome/useHeight'
import { useScreenReader } from './chrome/useScreenReader'
import { PageTitle } from './PageTitle'
import { useFootMessages } from './useFootMessages'

type Props = FrameHeader & {
  /** Keeps the header and tab bar visible while scrolling. */
  pinned?: boolean
  /** The content fills the page and doesn't scroll as a whole, like a map. Also keeps the header and tab bar visible. */
  fills?: boolean
  testID?: string
  /** Drawn over the content and the header. Doesn't scroll. */
  over?: ReactNode
  /** Usually a `FrameScroll` or `FrameList`. */
  children: ReactNode
}

/**
 * The header is drawn on top of the content. Its title row and the tab bar hide when scrolling down and return when
 * scrolling up.
 */
export function ScreenFrame({ pinned, fills, testID, over, children, ...header }: Props) {
  useFootMessages()
  const isReadAloud = useScreenReader()
  const chrome = useFrameChrome({ isPinned: pinned || fills || isReadAloud })
  const bar = useHeight()
  const titleRow = useHeight()
  const band = useHeight()
  const room = { top: bar.height + titleRow.height, pinnedTop: bar.height }
  const listActions = useContext(ListActions)
  const isFocused = useIsFocused()
  useEffect(() => {
    if (isFocused) setHeaderFoot(room.top)
  }, [isFocused, room.top])
  return (
    <FrameChromeContext value={chrome}>
      <View testID={testID} style={styles.frame}>
        <PageTitle title={header.name ?? header.title} />
        {/* Opaque, because a pushed screen slides over the previous one. */}
        {header.back !== undefined && <Ground />}
        {/* The band, such as a map's filters, doesn't scroll away. */}
        <LowWindow headHeight={fills ? room.top - band.height : null}>
          <FrameTop {...header} chrome={chrome} bar={bar} titleRow={titleRow} bandRow={band} />
          {/* In a low window, the header scrolls away. The focus can bring it back, until it moves to the content. */}
          <View role="main" onFocus={() => restFrame(chrome)} style={styles.content}>
            {/* The actions are shown at the bottom, but the Tab key and screen readers reach them before the rows. */}
            {listActions}
            <View style={styles.frame}>
              <FrameTopContext value={room}>{children}</FrameTopContext>
            </View>
          </View>
          <FrameTopContext value={room}>{over}</FrameTopContext>
        </LowWindow>
      </View>
    </FrameChromeContext>
  )
}

const styles = StyleSheet.create({
  frame: { flex: 1 },
  content: { flex: 1, flexDirection: 'column-reverse' },
})

import { space } from '@fendles/design/tokens'
import { createContext, useContext } from 'react'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { TabBarRoomContext } from '../tabs/tabBarRoom'

type TopRoom = {
  /** The height of the whole header. */
  top: number
  /** The height that remains covered while the header is hidden. */
  pinnedTop: number
}

export const FrameTopContext = createContext<TopRoom>({ top: 0, pinnedTop: 0 })

/** The padding that keeps a screen's content clear of the header and tab bar. */
export function useFrameInsets() {
  const safeArea = useSafeAreaInsets()
  const tabBar = useContext(TabBarRoomContext)
  const { top, pinnedTop } = useContext(FrameTopContext)
  return { top, pinnedTop, bottom: tabBar ?? safeArea.bottom + space.s8 }
}

import { space } from '@fendles/design/tokens'
import { createContext, useContext } from 'react'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { TabBarRoomContext } from '../tabs/tabBarRoom'

type TopRoom = {
  /** What the whole chrome covers. */
  top: number
  /** What stays covered while the chrome is hidden. */
  pinnedTop: number
}

export const FrameTopContext = createContext<TopRoom>({ top: 0, pinnedTop: 0 })

/** What a frame's content keeps clear of the chrome that lies over it. */
export function useFrameInsets() {
  const safeArea = useSafeAreaInsets()
  const tabBar = useContext(TabBarRoomContext)
  const { top, pinnedTop } = useContext(FrameTopContext)
  return { top, pinnedTop, bottom: tabBar ?? safeArea.bottom + space.s8 }
}

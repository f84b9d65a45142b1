import { space } from '@fendles/design/tokens'
import { createContext, useContext } from 'react'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { TabBarRoomContext } from '../tabs/tabBarRoom'

type TopRoom = {
  top: number
  /** The height that remains covered while the header is hidden. */
  pinnedTop: number
}

export const FrameTopContext = createContext<TopRoom>({ top: 0, pinnedTop: 0 })

export function useFrameInsets() {
  const safeArea = useSafeAreaInsets()
  const tabBar = useContext(TabBarRoomContext)
  const { top, pinnedTop } = useContext(FrameTopContext)
  return { top, pinnedTop, bottom: tabBar ?? safeArea.bottom + space.s8 }
}

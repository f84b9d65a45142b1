import { Ground } from '@fendles/design/Ground'
import { ChatIcon } from '@fendles/design/glyphs/icons'
import type { Href } from 'expo-router'
import type { ReactNode } from 'react'
import { useHeight } from '../../base/frame/chrome/useHeight'
import { replacePage } from '../../base/frame/navigation/openPage'
import { openTab } from '../../base/frame/navigation/openTab'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { TabBar } from '../../base/frame/tabs/TabBar'
import { TabBarRoomContext } from '../../base/frame/tabs/tabBarRoom'
import { type Tab, tabs } from '../../base/frame/tabs/tabs'
import { useSyncStrip } from '../../base/library/useSyncStrip'

const CHAT: Tab = { route: 'ask', label: 'Chat', glyph: ChatIcon }
/** In the place of Chat, the tabs themselves have the button for new notes. */
const places = [...tabs, CHAT]

/** What one has set is done: from Chat, one goes back to where one was before. */
function openPlace(route: string): void {
  if (route === CHAT.route) replacePage('/ask')
  else openTab(route)
}

type Props = {
  title: string
  /** The way here, in small words over the title; null on the Settings page itself. */
  eyebrow?: string | null
  /**
   * Where the back control leads when there is nothing to go back to. Null gives the page none: one
   * leaves it by what stands on it, or by a tab.
   */
  back?: Href | null
  /** The tab that one came from. */
  tab?: string
  /** The round buttons at the end of the title. */
  controls?: ReactNode
  testID?: string
  children: ReactNode
}

/** A page that lies over the tabs and still leads to each of them. */
export function SettingsChassis({
  title,
  eyebrow = 'SETTINGS ›',
  back = '/settings',
  tab = 'index',
  controls,
  testID,
  children,
}: Props) {
  const room = useHeight()
  return (
    <TabBarRoomContext value={room.height}>
      {/* A frame with a back control has its own. */}
      {back === null && <Ground />}
      <ScreenFrame
        title={title}
        eyebrow={eyebrow ?? undefined}
        back={back ?? undefined}
        controls={controls}
        testID={testID}
      >
        {children}
      </ScreenFrame>
      <TabBar tabs={places} active={tab} onSelect={openPlace} strip={useSyncStrip()} room={room} />
    </TabBarRoomContext>
  )
}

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
/** The tab bar of these pages has no capture button, which leaves room for Chat. */
const destinations = [...tabs, CHAT]

/** Chat replaces the current page, so going back from Chat skips that page. */
function openDestination(route: string): void {
  if (route === CHAT.route) replacePage('/ask')
  else openTab(route)
}

type Props = {
  title: string
  /** Small text above the title. Null hides it. */
  eyebrow?: string | null
  /** Where the back button leads if there is no history. Null leaves it out. */
  back?: Href | null
  /** The tab to highlight. */
  tab?: string
  /** Buttons in the header. */
  controls?: ReactNode
  testID?: string
  children: ReactNode
}

export function SettingsPage({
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
      {/* Frames with a back button draw their own background. */}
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
      <TabBar
        tabs={destinations}
        active={tab}
        onSelect={openDestination}
        strip={useSyncStrip()}
        room={room}
      />
    </TabBarRoomContext>
  )
}

import { ListGroup, Row } from '@fendles/design'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { Redirect } from 'expo-router'
import { View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { openPage } from '../../base/frame/navigation/openPage'
import { openAppSettings } from '../../base/platform/appSettings'
import { phoneCalendar } from '../../base/platform/phone-calendar/phoneCalendar'
import { phoneCalendarActions } from '../../parts/phone-calendar/phoneCalendarActions'
import { useCalendarPermission } from '../../parts/phone-calendar/phoneCalendarState'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { changeConnection } from './changeConnection'
import { firstReadingWording, NEEDS_ATTENTION, needsAttention } from './connectionState'
import { LoadingLine } from './LoadingLine'
import { useConnectionState } from './useConnectionState'

export function ConnectionsScreen() {
  // Settings doesn't link here then, but somebody may open the address.
  if (!phoneCalendar) return <Redirect href="/settings" />
  return (
    <SettingsPage title="Connections">
      <FrameScroll>
        <View>
          <SectionLabel label="Calendars" allowWrap />
          <ListGroup>
            <PhoneCalendarRow />
          </ListGroup>
        </View>
      </FrameScroll>
    </SettingsPage>
  )
}

function PhoneCalendarRow() {
  const { danger } = useTheme().color
  const state = useConnectionState()
  if (state.kind === 'loading') return <LoadingLine spokenLabel="Checking Apple Calendar" inRow />
  if (state.kind === 'not_connected') return <ConnectRow />
  const readingWords = firstReadingWording(state)
  return (
    <Row
      title={readingWords ?? 'Apple Calendar'}
      trailing={needsAttention(state) ? NEEDS_ATTENTION : undefined}
      trailingColor={danger}
      chevron
      last
      onPress={() => openPage('/settings/connections/calendar')}
    />
  )
}

function ConnectRow() {
  const { accent, tertiary } = useTheme().color
  const permission = useCalendarPermission()
  const isBlocked = permission === 'restricted'
  const isRefused = permission === 'denied' || permission === 'write_only'
  const color = isBlocked ? tertiary : accent
  const connect = () => changeConnection(phoneCalendarActions.connect())
  const press = isRefused ? (openAppSettings ?? undefined) : connect
  return (
    <Row
      lead={<CapturePlusIcon color={color} size={icon.row} />}
      title="Connect Apple Calendar"
      titleColor={color}
      fact={factOf({ isBlocked, isRefused })}
      last
      onPress={isBlocked || permission === undefined ? undefined : press}
    />
  )
}

function factOf({ isBlocked, isRefused }: { isBlocked: boolean; isRefused: boolean }) {
  if (isBlocked) return 'This iPhone doesn’t allow calendar access.'
  return isRefused ? 'Opens Settings, where you can let Fendles see your calendars.' : undefined
}

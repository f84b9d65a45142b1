import type { CalendarPermission } from '@fendles/client/phone-calendar/phoneCalendarPort'
import { failureWording } from '@fendles/client/phone-calendar/readingWording'
import { AppText, ListGroup, Row } from '@fendles/design'
import { showAlert } from '@fendles/design/menus/showAlert'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useFocusEffect } from 'expo-router'
import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { afterNextTransition } from '../../base/frame/navigation/slides'
import { openAppSettings } from '../../base/platform/appSettings'
import { phoneCalendarActions } from '../../parts/phone-calendar/phoneCalendarActions'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { CalendarSettings } from './CalendarSettings'
import { changeConnection } from './changeConnection'
import type { ConnectionState } from './connectionState'
import { LoadingLine } from './LoadingLine'
import { ReadingStatus } from './ReadingStatus'
import { useConnectionState } from './useConnectionState'

const CONNECTIONS = '/settings/connections'

export function PhoneCalendarScreen() {
  const state = useConnectionState()
  const isLeaving = useRef(false)
  const leave = () => {
    if (isLeaving.current) return
    isLeaving.current = true
    leaveScreen(CONNECTIONS)
  }
  const isDisconnected = state.kind === 'not_connected'
  // Close this page if the calendar has been disconnected, perhaps on another device. If another page is open on top,
  // wait until that page is closed.
  useFocusEffect(() => {
    if (isDisconnected) leave()
  })

  function askToDisconnect(): void {
    if (!isLeaving.current) askWhatStays(disconnect)
  }

  function disconnect(events: 'keep' | 'remove'): void {
    if (isLeaving.current) return
    // Disconnect after the page has slid away, so that its contents don't disappear during the transition.
    afterNextTransition(() => changeConnection(phoneCalendarActions.disconnect(events)))
    leave()
  }

  return (
    <SettingsPage title="Apple Calendar" eyebrow="CONNECTIONS ›" back={CONNECTIONS}>
      <FrameScroll>
        <Connection state={state} />
        {state.kind !== 'loading' && !isDisconnected && <DisconnectRow onPress={askToDisconnect} />}
      </FrameScroll>
    </SettingsPage>
  )
}

function Connection({ state }: { state: ConnectionState }) {
  const { secondary } = useTheme().color
  switch (state.kind) {
    case 'loading':
      return <LoadingLine spokenLabel="Checking Apple Calendar" />
    case 'not_connected':
      return null
    case 'no_access':
      return <NoAccess permission={state.permission} />
    case 'other_phone':
      return (
        <>
          <AppText type="callout" color={secondary}>
            Reads on your other iPhone
          </AppText>
          <CalendarSettings settings={state.connection.settings} isLocked />
        </>
      )
    case 'ready':
      return (
        <>
          <ReadingStatus {...state} />
          <CalendarSettings
            settings={state.connection.settings}
            isReading={state.reading?.isReading}
          />
        </>
      )
  }
}

/** Shown if a calendar is connected, but the app isn't allowed to read it. */
function NoAccess({ permission }: { permission: CalendarPermission }) {
  const { accent, secondary, tertiary } = useTheme().color
  if (permission === 'restricted') {
    return (
      <ListGroup>
        <Row title="This iPhone doesn’t allow calendar access." titleColor={tertiary} last />
      </ListGroup>
    )
  }
  const canAsk = permission === 'undetermined'
  const allow = () => changeConnection(phoneCalendarActions.connect())
  const { text } = failureWording({ at: '', reason: 'permission', detail: null })
  return (
    <>
      <AppText type="callout" color={secondary}>
        {text}
      </AppText>
      <ListGroup>
        <Row
          title={canAsk ? 'Allow calendar access' : 'Open Settings'}
          titleColor={accent}
          accessibilityLabel={
            canAsk
              ? 'Allow calendar access. Fendles asks the phone for it.'
              : 'Open Settings, where you can let Fendles see your calendars.'
          }
          chevron
          last
          onPress={canAsk ? allow : (openAppSettings ?? undefined)}
        />
      </ListGroup>
    </>
  )
}

function DisconnectRow({ onPress }: { onPress(): void }) {
  const { danger, tertiary } = useTheme().color
  return (
    <View style={styles.disconnect}>
      <ListGroup>
        <Row title="Disconnect" titleColor={danger} last onPress={onPress} />
      </ListGroup>
      <AppText type="footnote" color={tertiary} style={styles.note}>
        Nothing in Apple Calendar is changed.
      </AppText>
    </View>
  )
}

function askWhatStays(disconnect: (events: 'keep' | 'remove') => void): void {
  showAlert({
    title: 'Disconnect Apple Calendar?',
    message:
      'Nothing in Apple Calendar is changed. Keep the events Fendles has read, or remove them from Fendles? Notes you wrote about them stay either way.',
    buttons: [
      { text: 'Keep the events', onPress: () => disconnect('keep') },
      { text: 'Remove the events', style: 'destructive', onPress: () => disconnect('remove') },
      { text: 'Cancel', style: 'cancel' },
    ],
  })
}

const styles = StyleSheet.create({
  disconnect: { gap: space.s2 },
  note: { textAlign: 'center' },
})

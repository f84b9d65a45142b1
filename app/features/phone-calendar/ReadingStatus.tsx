import { timesToUpdateRefreshedWording } from '@fendles/client/phone-calendar/readingWording'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useNow } from '../../base/dates/useNow'
import { openAppSettings } from '../../base/platform/appSettings'
import { phoneCalendarActions } from '../../parts/phone-calendar/phoneCalendarActions'
import { changeConnection } from './changeConnection'
import { type ConnectionState, lastReadAt, type StatusLine, statusLine } from './connectionState'
import { LoadingLine } from './LoadingLine'

type Props = Pick<Extract<ConnectionState, { kind: 'ready' }>, 'connection' | 'reading'>

/** Shows when the calendar was last read, the progress of the current reading, or an error. */
export function ReadingStatus(state: Props) {
  const { secondary, danger } = useTheme().color
  const zone = useActiveTimezone()
  const now = useNow(timesToUpdateRefreshedWording(lastReadAt(state)), { midnightIn: zone })
  const line = statusLine(state, now, zone)
  switch (line.kind) {
    case 'loading':
      return <LoadingLine spokenLabel="Checking Apple Calendar" />
    case 'failed':
      return <Failure {...line} />
    case 'text':
    case 'update_needed':
      return (
        <AppText type="callout" color={line.kind === 'text' ? secondary : danger}>
          {line.text}
        </AppText>
      )
  }
}

function Failure({ text, action, actionLabel }: Extract<StatusLine, { kind: 'failed' }>) {
  const { accent, danger } = useTheme().color
  const isForSettings = action === 'open_settings'
  const readAgain = () => changeConnection(phoneCalendarActions.readNow())
  const press = isForSettings ? openAppSettings : readAgain
  return (
    <View style={styles.failure}>
      <AppText type="callout" color={danger} style={styles.text}>
        {text}
      </AppText>
      {press && (
        <PlainPressable
          target="chip"
          onPress={press}
          aria-label={
            isForSettings
              ? 'Open Settings, where you can let Fendles see your calendars'
              : 'Try reading Apple Calendar again'
          }
        >
          <AppText type="subhead" color={accent}>
            {actionLabel}
          </AppText>
        </PlainPressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  failure: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  text: { flex: 1 },
})

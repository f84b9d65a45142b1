import type { CalendarPermission } from '@fendles/client/phone-calendar/phoneCalendarPort'
import { failureWording } from '@fendles/client/phone-calendar/readingWording'
import { AppText, ListGroup, Row } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { openAppSettings } from '../../base/platform/appSettings'
import { phoneCalendarActions } from '../../parts/phone-calendar/phoneCalendarActions'
import { changeConnection } from './changeConnection'

/** Shown if a calendar is connected, but the app isn't allowed to read it. */
export function NoAccess({ permission }: { permission: CalendarPermission }) {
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

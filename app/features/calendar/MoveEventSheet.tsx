import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { eventFirstDay } from '@fendles/core/events/eventDays'
import { SheetShell } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { DayCalendar } from '../../base/dates/pickers/DayCalendar'
import { useMoment } from '../../base/dates/useMoment'

type Props = {
  /** Null while the sheet is closed. */
  event: CalendarEvent | null
  onClose(): void
  onPick(event: CalendarEvent, day: string): void
}

export function MoveEventSheet({ event, onClose, onPick }: Props) {
  const { now, zone } = useMoment()
  const today = dayKeyInZone(now, zone)
  const shownEvent = useLastValueWhileClosing(event !== null, event)
  return (
    <AppSheet visible={event !== null} onClose={onClose}>
      <SheetShell variant="editor" title={`Move ${shownEvent?.name ?? ''}`} testID="move-event">
        {shownEvent && (
          <View style={styles.body}>
            <DayCalendar
              day={eventFirstDay(shownEvent, zone) ?? today}
              today={today}
              onPick={(day) => onPick(shownEvent, day)}
            />
          </View>
        )}
      </SheetShell>
    </AppSheet>
  )
}

const styles = StyleSheet.create({
  body: { paddingTop: space.s3, paddingHorizontal: grid.margin },
})

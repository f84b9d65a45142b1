import { openEvent } from '@fendles/app/base/frame/navigation/openEvent'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { eventColours } from '@fendles/design/colour/eventColours'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { DayText } from './DayText'
import { useDayActions } from './dayActions'
import { DAY_ROW_LEFT } from './dayColumns'

export function BandEventRow({ event }: { event: CalendarEvent }) {
  const { eventMenu } = useDayActions()
  return (
    <HoldMenu label={event.name} actions={eventMenu(event)}>
      <Face event={event} />
    </HoldMenu>
  )
}

function Face({ event }: { event: CalendarEvent }) {
  const { fill, ink } = eventColours(useTheme(), event.colour)
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="row"
      role="link"
      aria-label={event.name}
      onPress={() => openEvent(event)}
      testID={`event-${event.id}`}
      style={styles.row}
    >
      <View style={[styles.pill, { backgroundColor: fill }]}>
        <DayText kind="event" color={ink}>
          {event.name}
        </DayText>
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 36, justifyContent: 'center', paddingHorizontal: DAY_ROW_LEFT },
  pill: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    borderRadius: 5,
    paddingHorizontal: 7,
    paddingVertical: 2,
  },
})

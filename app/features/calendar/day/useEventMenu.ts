import { activeTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { clockNow } from '@fendles/app/base/platform/clock/clock'
import { useEventActions } from '@fendles/app/parts/events/eventActions'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { spokenDayWording, weekdayNumberWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { eventFirstDay } from '@fendles/core/events/eventDays'
import { CalendarIcon, DeleteIcon, TomorrowIcon } from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'

/** `pickDay` asks for the day to move the event to. */
export function useEventMenu(pickDay: (event: CalendarEvent) => void) {
  const { move, remove } = useEventActions()

  function actionsOf(event: CalendarEvent): HoldMenuAction[][] {
    const zone = activeTimezone()
    const today = dayKeyInZone(clockNow(), zone)
    const tomorrow = shiftDay(today, 1)
    const toTomorrow = {
      label: 'Move to tomorrow',
      detail: weekdayNumberWording({ key: tomorrow, time: null }),
      spokenLabel: `Move to tomorrow, ${spokenDayWording(tomorrow, today)}`,
      glyph: TomorrowIcon,
      onPress: () => void move(event, tomorrow),
    }
    const toAnyDay = {
      label: 'Move to…',
      spokenLabel: 'Move to another day',
      glyph: CalendarIcon,
      onPress: () => pickDay(event),
    }
    return [
      eventFirstDay(event, zone) === tomorrow ? [toAnyDay] : [toTomorrow, toAnyDay],
      [
        {
          label: 'Delete',
          glyph: DeleteIcon,
          destructive: true,
          onPress: () => void remove(event),
        },
      ],
    ]
  }
  return (event: CalendarEvent) => (event.from?.readOnly ? null : () => actionsOf(event))
}

import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { compareEvents, eventFirstDay, eventLastDay } from '@fendles/core/events/eventDays'
import { at } from '@fendles/core/values/at'
import type { CalendarDay } from '../calendarDays'
import { lastsADay } from '../eventTimeWording'

/** The part of a multi-day event that is within a week. */
export type WeekSpan = {
  event: CalendarEvent
  /** The event covers the columns `from` to `to` of this week, counted from 0. */
  from: number
  to: number
  /** Events that share a day are in different lanes. 0 is the top one. */
  lane: number
  beganBefore: boolean
  goesOn: boolean
}

/** Whether to draw an event across several days. A party that ends after midnight is listed on each day instead. */
function lastsForDays(event: CalendarEvent, zone: string): boolean {
  if (eventFirstDay(event, zone) === eventLastDay(event, zone)) return false
  return event.allDay || event.endsAt === null || lastsADay(event)
}

export function weekSpans(days: readonly CalendarDay[], zone: string): WeekSpan[] {
  const columns = new Map<string, { event: CalendarEvent; from: number; to: number }>()
  for (const [column, { things }] of days.entries()) {
    for (const thing of things) {
      if (thing.kind !== 'event' || !lastsForDays(thing.event, zone)) continue
      const from = columns.get(thing.event.id)?.from ?? column
      columns.set(thing.event.id, { event: thing.event, from, to: column })
    }
  }
  const lanes: WeekSpan[][] = []
  return [...columns.values()]
    .sort((a, b) => compareEvents(a.event, b.event))
    .map(({ event, from, to }) => {
      const free = lanes.findIndex((lane) => lane.every((one) => one.to < from || to < one.from))
      const lane = free === -1 ? lanes.length : free
      const span = {
        event,
        from,
        to,
        lane,
        beganBefore: (eventFirstDay(event, zone) ?? '') < at(days, from).day,
        goesOn: (eventLastDay(event, zone) ?? '') > at(days, to).day,
      }
      lanes[lane] = [...(lanes[lane] ?? []), span]
      return span
    })
}

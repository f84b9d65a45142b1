import type {
  CalendarPermission,
  ListedCalendar,
  PhoneCalendar,
  PhoneEvent,
} from '@fendles/client/phone-calendar/phoneCalendarPort'
import { shiftDay } from '@fendles/core/dates/dayKeys'
import { DAY_MS } from '@fendles/core/dates/zones'
import type { EventWhen } from '@fendles/core/events/eventTimes'
import type { PhoneOwner } from './phoneOwner'
import {
  busyCalendar,
  SEED_BUSY_TITLE,
  SEED_HOME,
  SEED_PREFIX,
  SEEDED,
  type SeedCalendar,
  seedPlan,
} from './seedPlan'

export type Log = (line: string) => void

type Phone = {
  calendar: PhoneCalendar | null
  owner: PhoneOwner | null
  now(): number
  zone(): string
}

const ADD_BATCH_SIZE = 100
const RENAME_BATCH_SIZE = 500
const RENAMED = ' (phone)'

/**
 * Fills the phone's calendar with test events, changes them like another app would, and removes them. Seeding skips
 * calendars that already exist, even if an interrupted run has left them incomplete.
 */
export function createSeeds({ calendar, owner, now, zone }: Phone) {
  function phone(): { calendar: PhoneCalendar; owner: PhoneOwner } {
    if (calendar && owner) return { calendar, owner }
    throw new Error('This build has no calendar module.')
  }

  const listCalendars = () => phone().calendar.listCalendars()

  async function calendarNamed(title: string): Promise<ListedCalendar | undefined> {
    return (await listCalendars()).find((one) => one.title === title)
  }

  function eventsOf({ id }: Pick<ListedCalendar, 'id'>, daysBack: number, daysAhead: number) {
    const dayFromNow = (days: number) => new Date(now() + days * DAY_MS).toISOString()
    const span = { from: dayFromNow(-daysBack), to: dayFromNow(daysAhead) }
    return phone().calendar.listEvents({ calendarIds: [id], ...span })
  }

  async function nextEvent(
    inCalendar: ListedCalendar,
    prefix: string,
  ): Promise<PhoneEvent | undefined> {
    return (await eventsOf(inCalendar, 2, 60)).find(({ title }) => title.startsWith(prefix))
  }

  /** Returns the number of events added, or null if the calendar already existed. */
  async function addCalendar({ events, ...fresh }: SeedCalendar, log: Log): Promise<number | null> {
    const { title } = fresh
    if (await calendarNamed(title)) {
      log(`${title}: already there`)
      return null
    }
    const id = await phone().owner.addCalendar(fresh)
    log(`${title}: made`)
    for (let added = 0; added < events.length; added += ADD_BATCH_SIZE) {
      const next = events.slice(added, added + ADD_BATCH_SIZE)
      await phone().owner.addEvents(id, next)
      if (next.length === ADD_BATCH_SIZE) {
        log(`  ${title}: ${added + ADD_BATCH_SIZE} of ${events.length}`)
      }
    }
    return events.length
  }

  return {
    permission: async (): Promise<CalendarPermission> =>
      calendar ? calendar.permission() : 'restricted',

    askForAccess: async (): Promise<CalendarPermission> =>
      calendar ? calendar.requestPermission() : 'restricted',

    async seedEverything(log: Log): Promise<void> {
      for (const planned of seedPlan(now(), zone())) {
        const added = await addCalendar(planned, log)
        if (added !== null) log(`${planned.title}: ${added} events`)
      }
      log('Done.')
    },

    async seedBusy(log: Log): Promise<void> {
      const startedAt = now()
      const added = await addCalendar(busyCalendar(startedAt, zone()), log)
      if (added === null) return
      const seconds = Math.round((now() - startedAt) / 1000)
      log(`${SEED_BUSY_TITLE}: ${added} events in ${seconds} s. Done.`)
    },

    async removeSeeded(log: Log): Promise<void> {
      const seeded = (await listCalendars()).filter(({ title }) => title.startsWith(SEED_PREFIX))
      for (const { id, title } of seeded) {
        await phone().owner.removeCalendar(id)
        log(`${title}: removed`)
      }
      log(seeded.length > 0 ? 'Done.' : 'Nothing seeded to remove.')
    },

    async status(): Promise<string[]> {
      const lines: string[] = []
      for (const one of await listCalendars()) {
        const { length } = await eventsOf(one, 200, 200)
        const canEdit = one.readOnly ? "can't edit" : 'can edit'
        lines.push(`${one.title} · ${canEdit} · ${one.type || 'unknown'} · ${length} events`)
      }
      return lines
    },

    async changeDinner(change: 'rename' | 'move' | 'delete'): Promise<string> {
      const home = await calendarNamed(SEED_HOME)
      if (!home) return 'Seed the calendars first.'
      const dinner = await nextEvent(home, SEEDED.dinner)
      if (!dinner) return `No "${SEEDED.dinner}" event is left.`
      switch (change) {
        case 'rename': {
          const title = `${SEEDED.dinner} (renamed on the phone)`
          await phone().calendar.updateEvent(dinner, { title }, 'this')
          return `Renamed "${SEEDED.dinner}" on the phone.`
        }
        case 'move':
          await phone().calendar.updateEvent(dinner, { when: dayLater(dinner.when) }, 'this')
          return `Moved "${SEEDED.dinner}" a day later on the phone.`
        case 'delete':
          await phone().calendar.deleteEvent(dinner)
          return `Deleted "${SEEDED.dinner}" on the phone.`
      }
    },

    async isIn(calendarTitle: string, prefix: string): Promise<boolean> {
      const one = await calendarNamed(calendarTitle)
      return one !== undefined && (await nextEvent(one, prefix)) !== undefined
    },

    /** Moves the first event whose title begins with `prefix` from another seeded calendar to `calendarTitle`. */
    async moveToCalendar(prefix: string, calendarTitle: string): Promise<string> {
      const calendars = await listCalendars()
      const target = calendars.find((one) => one.title === calendarTitle)
      if (!target) return `No calendar named ${calendarTitle}.`
      for (const from of calendars) {
        if (from === target || !from.title.startsWith(SEED_PREFIX)) continue
        const event = await nextEvent(from, prefix)
        if (!event) continue
        await phone().owner.moveToCalendar(event, target.id)
        return `Moved "${event.title}" from ${from.title} to ${calendarTitle} on the phone.`
      }
      return `No "${prefix}" event in another seed calendar.`
    },

    /** Adds " (phone)" to the events' names, or removes it again. */
    async renameBusy(log: Log): Promise<void> {
      const busy = await calendarNamed(SEED_BUSY_TITLE)
      if (!busy) return log('Make the 3,000-event calendar first.')
      const events = await eventsOf(busy, 400, 400)
      for (let renamed = 0; renamed < events.length; renamed += RENAME_BATCH_SIZE) {
        const next = events.slice(renamed, renamed + RENAME_BATCH_SIZE)
        await phone().owner.renameEvents(
          next.map((event) => ({ event, title: toggled(event.title, RENAMED) })),
        )
        if (next.length === RENAME_BATCH_SIZE) {
          log(`  renamed ${renamed + RENAME_BATCH_SIZE} of ${events.length}`)
        }
      }
      log(`Renamed ${events.length} events on the phone.`)
    },

    async count(prefix: string): Promise<number> {
      let count = 0
      for (const one of await listCalendars()) {
        if (!one.title.startsWith(SEED_PREFIX) || one.title === SEED_BUSY_TITLE) continue
        const events = await eventsOf(one, 2, 60)
        count += events.filter(({ title }) => title.startsWith(prefix)).length
      }
      return count
    },

    async seedOldRepeat(log: Log): Promise<void> {
      const home = await calendarNamed(SEED_HOME)
      if (!home) return log('Seed the calendars first.')
      const start = new Date(now() - 400 * DAY_MS)
      start.setHours(8, 0, 0, 0)
      const endsAt = new Date(start.getTime() + 900_000).toISOString()
      const when = { startsAt: start.toISOString(), endsAt }
      await phone().owner.addEvents(home.id, [
        { title: SEEDED.oldRepeat, when, repeatWeeklyTimes: 90 },
      ])
      log(`Made "${SEEDED.oldRepeat}": weekly, 90 times, from ${start.toDateString()}.`)
    },
  }
}

function dayLater(when: EventWhen): EventWhen {
  if (when.allDay) {
    const lastDay = when.lastDay ? shiftDay(when.lastDay, 1) : null
    return { ...when, day: shiftDay(when.day, 1), lastDay }
  }
  const later = (instant: string) => new Date(Date.parse(instant) + DAY_MS).toISOString()
  return { startsAt: later(when.startsAt), endsAt: when.endsAt ? later(when.endsAt) : null }
}

export function toggled(title: string, ending: string): string {
  return title.endsWith(ending) ? title.slice(0, -ending.length) : title + ending
}

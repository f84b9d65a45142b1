import { shiftDay, startOfDay } from '@fendles/core/dates/dayKeys'
import { DAY_MS, dayKeyInZone, instantToWall, wallToInstant } from '@fendles/core/dates/zones'
import type { EventWhen } from '@fendles/core/events/eventTimes'
import { newId } from '@fendles/core/ids/recordId'
import { createListeners } from '@fendles/core/values/createListeners'
import {
  type CalendarPermission,
  type ListedCalendar,
  type PhoneCalendar,
  PhoneCalendarError,
  type PhoneEvent,
  type PhoneEventFields,
  type PhoneEventRef,
  type PhoneGuest,
} from './phoneCalendarPort'

// A simulated phone calendar, for tests and for developing without a phone.

type Repeat = { everyDays: number; count: number }

export type SimulatedEvent = PhoneEventFields & {
  id: string
  calendarId: string
  modifiedAt: string
  repeat: Repeat | null
  /** The time zone in which the event repeats. */
  zone: string
  /**
   * Changed occurrences of a repeating event, by their index. Null for a deleted occurrence. Phones give a changed
   * occurrence an id of its own.
   */
  dates: Record<number, (Partial<PhoneEventFields> & { id: string; modifiedAt: string }) | null>
  guests: PhoneGuest[]
  mark?: string | null
}

export type SimulatedState = {
  permission: CalendarPermission
  /** What the person answers when the app asks for permission. */
  answer: CalendarPermission
  calendars: ListedCalendar[]
  events: SimulatedEvent[]
}

export type SimulatedCalendar = ReturnType<typeof createSimulatedCalendar>

type Options = {
  state?: SimulatedState
  save?: (state: SimulatedState) => void
  now?: () => number
  zone: () => string
}

type NewEvent = Partial<PhoneEventFields> &
  Pick<PhoneEventFields, 'when'> & {
    calendarId: string
    repeat?: Repeat | null
    guests?: PhoneGuest[]
    mark?: string
  }

export function emptySimulatedState(): SimulatedState {
  return { permission: 'undetermined', answer: 'allowed', calendars: [], events: [] }
}

export function createSimulatedCalendar({
  state = emptySimulatedState(),
  save = () => {},
  now = Date.now,
  zone,
}: Options) {
  const listeners = createListeners()
  let snapshot = { ...state }
  let isBatching = false

  function changed(): void {
    if (isBatching) return
    snapshot = { ...state }
    save(state)
    listeners.tell()
  }

  const stamp = () => new Date(now()).toISOString()

  function requirePermission(): void {
    if (state.permission === 'allowed') return
    throw new PhoneCalendarError('permission', 'The app has no access to the calendar.')
  }

  function eventOf(id: string): SimulatedEvent {
    const event = state.events.find(
      (one) => one.id === id || Object.values(one.dates).some((edit) => edit?.id === id),
    )
    if (!event) throw new PhoneCalendarError('not_found', 'There is no such event.')
    return event
  }

  function requireWritableCalendar(id: string): void {
    const calendar = state.calendars.find((one) => one.id === id)
    if (!calendar) throw new PhoneCalendarError('not_found', 'There is no such calendar.')
    if (calendar.readOnly) throw new PhoneCalendarError('store', 'This calendar can’t be changed.')
  }

  const occurrencesOf = (event: SimulatedEvent) =>
    indexedOccurrencesOf(event).map(({ occurrence }) => occurrence)

  function indexedOccurrencesOf(
    event: SimulatedEvent,
  ): { index: number; occurrence: PhoneEvent }[] {
    const { repeat, dates, zone: eventZone, guests: _, mark = null, ...single } = event
    if (!repeat) {
      const occurrence = { ...single, mark, originalStart: null, isDetached: false }
      return [{ index: 0, occurrence }]
    }
    const phoneZone = zone()
    return Array.from({ length: repeat.count }, (_, index) => index).flatMap((index) => {
      const edit = dates[index]
      if (edit === null) return []
      const planned = movedWhen(event.when, index * repeat.everyDays, eventZone)
      const when = edit?.when ?? planned
      // Phones report `originalStart` as a day if this occurrence is all-day, otherwise as a time.
      const { start } = spanOf(when, phoneZone)
      const originalStart = when.allDay
        ? dayKeyInZone(start, phoneZone)
        : new Date(start).toISOString()
      const isDetached = edit !== undefined
      return [{ index, occurrence: { ...single, mark, ...edit, when, originalStart, isDetached } }]
    })
  }

  const seriesStartOf = (event: SimulatedEvent) => occurrencesOf({ ...event, dates: {} })[0] ?? null

  function findOccurrence(ref: PhoneEventRef): PhoneEvent | null {
    return (
      state.events
        .flatMap(occurrencesOf)
        .find(({ id, originalStart }) => id === ref.id && originalStart === ref.originalStart) ??
      null
    )
  }

  function indexOfOccurrence(event: SimulatedEvent, { id, originalStart }: PhoneEventRef): number {
    const found = indexedOccurrencesOf(event).find(
      ({ occurrence }) => occurrence.id === id && occurrence.originalStart === originalStart,
    )
    if (!found) throw new PhoneCalendarError('not_found', 'The event has no such occurrence.')
    return found.index
  }

  /** Returns the changed event or occurrence. */
  function changeEvent(ref: PhoneEventRef, fields: Partial<PhoneEventFields>): PhoneEvent | null {
    const event = eventOf(ref.id)
    const index = event.repeat === null ? 0 : indexOfOccurrence(event, ref)
    if (event.repeat === null) Object.assign(event, fields, { modifiedAt: stamp() })
    else {
      event.dates[index] = { id: newId(), ...event.dates[index], ...fields, modifiedAt: stamp() }
    }
    changed()
    return indexedOccurrencesOf(event).find((one) => one.index === index)?.occurrence ?? null
  }

  function removeEvent(ref: PhoneEventRef): void {
    const event = eventOf(ref.id)
    if (event.repeat === null) state.events.splice(state.events.indexOf(event), 1)
    else event.dates[indexOfOccurrence(event, ref)] = null
    changed()
  }

  function addEvent({ repeat = null, guests = [], ...fields }: NewEvent): string {
    const id = newId()
    const texts = { title: '', location: null, url: null }
    const fresh = { dates: {}, zone: zone(), modifiedAt: stamp() }
    const event = { ...texts, ...fields, ...fresh, id, repeat, guests }
    state.events.push(event)
    changed()
    return id
  }

  const port: PhoneCalendar = {
    permission: async () => state.permission,
    async requestPermission() {
      if (state.permission === 'undetermined') state.permission = state.answer
      changed()
      return state.permission
    },
    async listCalendars() {
      requirePermission()
      return state.calendars.map((calendar) => ({ ...calendar }))
    },
    async listEvents({ calendarIds, from, to }) {
      requirePermission()
      const [start, end] = [Date.parse(from), Date.parse(to)]
      const phoneZone = zone()
      return state.events
        .filter(({ calendarId }) => calendarIds.includes(calendarId))
        .flatMap(occurrencesOf)
        .filter(({ when }) => {
          const span = spanOf(when, phoneZone)
          return span.start < end && (span.end > start || span.start >= start)
        })
    },
    async findEvent(ref) {
      requirePermission()
      return findOccurrence(ref)
    },
    async findSeriesStart({ id }) {
      requirePermission()
      return seriesStartOf(eventOf(id))
    },
    async readGuests({ id }) {
      requirePermission()
      return eventOf(id).guests
    },
    async createEvent(calendarId, fields, mark) {
      requirePermission()
      requireWritableCalendar(calendarId)
      const id = addEvent({ ...fields, calendarId, mark })
      const single = { originalStart: null, isDetached: false }
      return { ...fields, ...single, id, calendarId, modifiedAt: stamp(), mark }
    },
    async removeMark({ id }) {
      requirePermission()
      eventOf(id).mark = null
      changed()
    },
    async updateEvent(ref, fields, scope) {
      requirePermission()
      const event = eventOf(ref.id)
      requireWritableCalendar(event.calendarId)
      if (scope === 'this_and_later') {
        // The app only uses this with the first occurrence, so it changes the whole series.
        Object.assign(event, fields, { modifiedAt: stamp() })
        changed()
      }
      const after = scope === 'this' ? changeEvent(ref, fields) : seriesStartOf(event)
      if (!after) throw new PhoneCalendarError('not_found', 'This event no longer exists.')
      return after
    },
    async deleteEvent(ref) {
      requirePermission()
      requireWritableCalendar(eventOf(ref.id).calendarId)
      removeEvent(ref)
    },
  }

  return {
    /** What the app sees of the phone. */
    port,
    /** What the phone's owner does in its calendar app. */
    calendarApp: {
      getSnapshot: () => snapshot,
      subscribe: listeners.subscribe,
      events: () => state.events.flatMap(occurrencesOf),
      addEvent,
      changeEvent,
      removeEvent,
      /** Saves and reports several changes as one. */
      together(work: () => void): void {
        isBatching = true
        try {
          work()
        } finally {
          isBatching = false
          changed()
        }
      },
      /** When an event moves to another account, phones create it again with a new id. */
      moveToCalendar(id: string, calendarId: string): void {
        const event = eventOf(id)
        const [from, to] = [event.calendarId, calendarId].map(
          (one) => state.calendars.find((calendar) => calendar.id === one)?.sourceName,
        )
        const moved = { calendarId, id: from === to ? id : newId() }
        Object.assign(event, { ...moved, modifiedAt: stamp() })
        changed()
      },
      addCalendar(calendar: Partial<ListedCalendar> & { title: string }): string {
        const id = calendar.id ?? newId()
        const usual = { colour: '#1badf8', readOnly: false, type: 'caldav', sourceName: 'iCloud' }
        state.calendars = [...state.calendars, { ...usual, ...calendar, id }]
        changed()
        return id
      },
      changeCalendar(id: string, change: Partial<Omit<ListedCalendar, 'id'>>): void {
        state.calendars = state.calendars.map((one) =>
          one.id === id ? { ...one, ...change } : one,
        )
        changed()
      },
      removeCalendar(id: string): void {
        state.calendars = state.calendars.filter((one) => one.id !== id)
        state.events = state.events.filter(({ calendarId }) => calendarId !== id)
        changed()
      },
      setPermission(permission: CalendarPermission, answer = state.answer): void {
        Object.assign(state, { permission, answer })
        changed()
      },
    },
  }
}

function spanOf(when: EventWhen, zone: string): { start: number; end: number } {
  if (when.allDay) {
    const end = startOfDay(shiftDay(when.lastDay ?? when.day, 1), zone)
    return { start: startOfDay(when.day, zone), end }
  }
  const start = Date.parse(when.startsAt)
  return { start, end: when.endsAt ? Date.parse(when.endsAt) : start }
}

function movedWhen(when: EventWhen, days: number, zone: string): EventWhen {
  if (when.allDay) {
    const lastDay = when.lastDay ? shiftDay(when.lastDay, days) : null
    return { allDay: true, day: shiftDay(when.day, days), lastDay }
  }
  const moved = (instant: string) =>
    new Date(
      wallToInstant(instantToWall(Date.parse(instant), zone) + days * DAY_MS, zone),
    ).toISOString()
  return { startsAt: moved(when.startsAt), endsAt: when.endsAt ? moved(when.endsAt) : null }
}

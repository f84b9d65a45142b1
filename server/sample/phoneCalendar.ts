import { FENDLE_STATION_PIGMENTS } from '@fendles/core/fendles/colour'
import { things } from '@fendles/core/schema/things'
import {
  type CalendarEntry,
  defaultConnectionSettings,
} from '@fendles/core/wire/calendarConnection'
import type { NewOperation } from '@fendles/core/wire/operations'
import type { SampleClock } from './sampleClock'
import { type SentOperation, sampleEventId, sampleEventTimes, sampleId } from './sampleOperations'
import type { SampleEvent } from './sampleTypes'

type SampleCalendar = Pick<CalendarEntry, 'name' | 'colour' | 'readOnly' | 'type'> & {
  events: SampleEvent[]
}

const CALENDARS: SampleCalendar[] = [
  {
    name: 'Family',
    colour: FENDLE_STATION_PIGMENTS.azure,
    readOnly: false,
    type: 'caldav',
    events: [
      { event: 'Late shift, Elias', day: -3, from: '14:00', to: '22:30' },
      { event: 'Juno sleeps at Alva’s', day: 2, from: '17:00', to: '09:00' },
      { event: 'Haircuts, all of us', day: 3, from: '16:00', to: '17:30', venue: 'Salong Sax' },
      { event: 'Car to the workshop', day: 8, from: '07:30', to: '08:00' },
    ],
  },
  {
    name: 'Annedal school',
    colour: FENDLE_STATION_PIGMENTS.copper,
    readOnly: true,
    type: 'subscribed',
    events: [
      { event: 'Class photographs', day: -5 },
      { event: 'Outdoor day, bring a packed lunch', day: 1 },
      { event: 'No school: the teachers learn', day: 15, days: 2 },
    ],
  },
]

export function phoneCalendarOperations(clock: SampleClock): SentOperation[] {
  const connectionId = sampleId('phone calendar')
  const readAt = clock.ago(0, connectionId)
  const sent = (op: NewOperation): SentOperation => ({
    ...op,
    opId: sampleId(`${op.entity} ${op.entityId}`),
    clientUpdatedAt: readAt,
  })
  const calendars = CALENDARS.map(({ events: _, ...calendar }) => {
    return [sampleId(calendar.name), { ...calendar, shown: true, gone: false }]
  })
  const connection = sent({
    entity: 'connection',
    entityId: connectionId,
    op: 'upsert',
    payload: {
      provider: 'apple_calendar',
      kind: 'device',
      status: 'active',
      accountLabel: 'Nora’s phone',
      readerDevice: sampleId('Nora’s phone'),
      lastSyncedAt: readAt,
      settings: {
        ...defaultConnectionSettings(),
        calendars: Object.fromEntries(calendars),
        firstReadAt: clock.ago(40, connectionId),
      },
    },
  })
  const events = CALENDARS.flatMap(({ name: calendar, readOnly, events }) =>
    events.flatMap((event) => {
      const { event: name, venue } = event
      const eventId = sampleEventId(name)
      const attributes = venue ? { venueName: venue } : {}
      return [
        sent({
          entity: 'entity',
          entityId: eventId,
          op: 'upsert',
          payload: { name, kind: 'event', ...sampleEventTimes(event, clock), attributes },
        }),
        sent({
          entity: 'synced_record',
          entityId: sampleId(`copy of ${eventId}`),
          op: 'upsert',
          payload: {
            connectionId,
            localTable: things.name,
            localId: eventId,
            externalId: sampleId(`${eventId} on the phone`),
            externalParentId: sampleId(calendar),
            origin: 'provider',
            readOnly,
          },
        }),
      ]
    }),
  )
  return [connection, ...events]
}

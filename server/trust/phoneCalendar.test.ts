import { createPhoneReader } from '@fendles/client/phone-calendar/phoneReader'
import { removeDisconnectedEvents } from '@fendles/client/phone-calendar/removeDisconnectedEvents'
import { createSimulatedCalendar } from '@fendles/client/phone-calendar/simulatedCalendar'
import { deleteEvent } from '@fendles/client/writes/events/deleteEvent'
import {
  connectPhoneCalendar,
  disconnectPhoneCalendar,
  phoneCalendar,
} from '@fendles/client/writes/events/phoneCalendar'
import { updateEvent } from '@fendles/client/writes/events/updateEvent'
import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { defaultConnectionSettings } from '@fendles/core/wire/calendarConnection'
import { expect, test } from 'vitest'
import { openTestDevice, type TestDevice } from '../testDevice'
import { startTestServer, type TestPerson, type TestServer } from '../testServer'
import { waitForSync } from '../testSync'

const ZONE = 'Europe/Lisbon'
const SOON = { interval: 50 }

/** Opens a phone whose calendar contains a dinner tomorrow. */
async function openPhone(server: TestServer, person: TestPerson, name: string) {
  const device = await openTestDevice(server, person, name)
  const { port, calendarApp } = createSimulatedCalendar({ zone: () => ZONE })
  calendarApp.setPermission('allowed')
  const calendarId = calendarApp.addCalendar({ title: 'Home' })
  const startsAt = new Date(Date.now() + 86_400_000).toISOString()
  calendarApp.addEvent({ calendarId, title: 'Dinner', when: { startsAt, endsAt: null } })
  const library = { phase: 'ready', db: device.db, write: device.write } as const
  const pause = async () => {}
  const reader = createPhoneReader({
    library,
    phone: port,
    now: Date.now,
    zone: () => ZONE,
    pause,
    installId: async () => name,
    isReady: async () => true,
    shownDays: () => [],
    countWaiting: async () => 0,
    send: async () => {},
    refresh: async () => true,
    onError: (error) => {
      throw error
    },
  })
  return {
    ...device,
    calendarApp,
    reader,
    connectCalendar: () =>
      device.write(connectPhoneCalendar, {
        installId: name,
        label: name,
        settingsFrom: (earlier) => earlier ?? defaultConnectionSettings(),
      }),
  }
}

const eventsOn = ({ db }: TestDevice) =>
  db.getAll<{ id: ThingId; name: string }>(
    Sql`SELECT id, name FROM entities WHERE kind = 'event' AND deleted_at IS NULL ORDER BY name`,
  )
const namesOn = async (device: TestDevice) => (await eventsOn(device)).map(({ name }) => name)

test('reads the calendar of only one phone if two phones connect theirs at the same time', async () => {
  const server = await startTestServer()
  const person = await server.person('anna')
  const phones = [
    await openPhone(server, person, 'first'),
    await openPhone(server, person, 'second'),
  ]
  for (const phone of phones) await phone.connectCalendar()
  for (const phone of phones) {
    // The phone waits for the server's permission. Otherwise both phones would add the dinner.
    await phone.reader.request('connect')
    expect(await namesOn(phone)).toEqual([])
  }
  for (const phone of phones) phone.connect()
  await expect
    .poll(async () => {
      for (const phone of phones) await phone.reader.request('timer')
      return Promise.all(phones.map(namesOn))
    }, SOON)
    .toEqual([['Dinner'], ['Dinner']])
  await waitForSync(server, ...phones)
  expect(await Promise.all(phones.map(({ reader }) => reader.mayRead()))).toContain(false)
  for (const phone of phones) await phone.close()
  await server.stop()
})

test('lets a tablet change and delete events that a phone has read from its calendar, and disconnect that calendar', async () => {
  const server = await startTestServer()
  const person = await server.person('anna')
  const phone = await openPhone(server, person, 'phone')
  const tablet = await openTestDevice(server, person, 'tablet')
  phone.connect()
  tablet.connect()
  await phone.connectCalendar()
  const readUntil = (names: string[]) =>
    expect
      .poll(async () => {
        await phone.reader.request('timer')
        return namesOn(tablet)
      }, SOON)
      .toEqual(names)
  await readUntil(['Dinner'])

  const [dinner] = await eventsOn(tablet)
  if (!dinner) throw new Error('There should be a dinner.')
  await tablet.write(updateEvent, { eventId: dinner.id, changes: { name: 'Big dinner' } })
  const titles = async () => {
    await phone.reader.request('timer')
    return phone.calendarApp.events().map(({ title }) => title)
  }
  await expect.poll(titles, SOON).toEqual(['Big dinner'])

  // The event is renamed in the phone's calendar while it is deleted on the tablet. The library
  // loses the event, but the phone's calendar keeps it.
  await phone.disconnect()
  await tablet.write(deleteEvent, { eventId: dinner.id, choice: 'keep_there' })
  await expect.poll(tablet.unsent, SOON).toEqual([])
  const [event] = phone.calendarApp.events()
  if (event) phone.calendarApp.changeEvent(event, { title: 'Late dinner' })
  await phone.reader.request('timer')
  expect(await namesOn(phone)).toEqual(['Late dinner'])
  phone.connect()
  await expect.poll(phone.unsent, SOON).toEqual([])
  await readUntil([])
  await expect.poll(() => namesOn(phone), SOON).toEqual([])
  expect(await titles()).toEqual(['Late dinner'])

  const { calendarId = '' } = event ?? {}
  const when = { allDay: true, day: new Date().toISOString().slice(0, 10) } as const
  phone.calendarApp.addEvent({ calendarId, title: 'Holiday', when })
  await readUntil(['Holiday'])
  // The phone reads one more event, but only sends it after the tablet has removed the others.
  await phone.disconnect()
  phone.calendarApp.addEvent({ calendarId, title: 'Party', when })
  await phone.reader.request('timer')
  await tablet.write(disconnectPhoneCalendar, 'remove')
  const library = { phase: 'ready', db: tablet.db, write: tablet.write } as const
  const removeEvents = () =>
    removeDisconnectedEvents({ library, now: Date.now, pause: async () => {} })
  await removeEvents()
  expect(await namesOn(tablet)).toEqual([])
  phone.connect()
  await expect
    .poll(async () => {
      await phone.reader.request('timer')
      await removeEvents()
      return [(await phoneCalendar(phone.db))?.status, await namesOn(phone)]
    }, SOON)
    .toEqual(['disconnected', []])
  await phone.close()
  await tablet.close()
  await server.stop()
})

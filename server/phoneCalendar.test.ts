/*
 * Runs two devices of one person against a real test server and checks how their changes to the
 * phone calendar connection are merged. The devices go offline and online in a fixed order,
 * because the outcome depends on whose change reaches the server first. Results are read from the
 * tablet, so what the phone wrote has to travel through the server to be seen.
 */
import {
  changePhoneCalendar,
  connectPhoneCalendar,
  disconnectPhoneCalendar,
  phoneCalendar,
  savePhoneReading,
  setCalendarShown,
} from '@fendles/client/writes/events/phoneCalendar'
import {
  type CalendarEntry,
  type ConnectionSettings,
  defaultConnectionSettings,
} from '@fendles/core/wire/calendarConnection'
import { expect, test } from 'vitest'
import { openTestDevice, type TestDevice } from './testDevice'
import { startTestServer } from './testServer'
import { waitForSync } from './testSync'

const home: CalendarEntry = {
  name: 'Home',
  colour: '#f00',
  type: 'local',
  shown: true,
  readOnly: false,
  gone: false,
}

test('if two devices connect their calendars while offline, only one is read, and both devices can change its settings', async () => {
  const server = await startTestServer()
  const anna = await server.person('anna')
  const phone = await openTestDevice(server, anna, 'phone')
  const tablet = await openTestDevice(server, anna, 'tablet')
  const connectCalendar = (device: TestDevice, installId: string) => {
    const settingsFrom = () => ({ ...defaultConnectionSettings(), calendars: { home } })
    return device.write(connectPhoneCalendar, { installId, label: installId, settingsFrom })
  }
  const calendarAfterSync = async () => {
    await waitForSync(server, phone, tablet)
    return phoneCalendar(tablet.db)
  }
  await connectCalendar(phone, 'phone')
  await connectCalendar(tablet, 'tablet')
  phone.connect()
  // The phone's connection must have reached the server before the tablet goes online. Otherwise
  // either device could become the reader.
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  expect(await calendarAfterSync()).toMatchObject({ readerDevice: 'phone' })
  // The tablet now knows about the phone's connection, so connecting again gives null.
  expect(await connectCalendar(tablet, 'tablet')).toBeNull()

  await tablet.disconnect()
  await tablet.write(setCalendarShown, { calendarId: 'home', shown: false })
  // The phone hasn't heard that the tablet hid `home`, so the settings it spreads here still show
  // it.
  await phone.write(changePhoneCalendar, (settings: ConnectionSettings) => ({
    ...settings,
    deleteThere: 'always' as const,
    calendars: { ...settings.calendars, work: home },
  }))
  await expect.poll(phone.unsent).toEqual([])
  tablet.connect()
  // Both changes must survive: `home` is hidden as on the tablet, and `work` is added as on the
  // phone. If either device's settings replaced the other's as a whole, one of them would be lost.
  const calendars = { home: { ...home, shown: false }, work: home }
  expect((await calendarAfterSync())?.settings).toMatchObject({ deleteThere: 'always', calendars })

  // The phone sends an earlier reading after the tablet has disconnected the calendar. The calendar stays disconnected.
  await phone.disconnect()
  await phone.write(savePhoneReading, { status: 'error', detail: 'No access', readAt: null })
  await tablet.write(disconnectPhoneCalendar, 'keep')
  await expect.poll(tablet.unsent).toEqual([])
  phone.connect()
  expect(await calendarAfterSync()).toMatchObject({ status: 'disconnected' })

  await Promise.all([phone.close(), tablet.close()])
  await server.stop()
})

import {
  requestCalendarRead,
  waitForCalendarReader,
} from '@fendles/client/phone-calendar/requestCalendarRead'

export const CALENDAR_READ_TASK = 'fendles-apple-calendar-read'
export const CALENDAR_READ_MINUTES = 15

/** The system allows about half a minute for background work. */
const READER_TIMEOUT_MS = 15_000

/** Imports the phone's calendar in the background, for the signed-in person only. */
export async function readCalendarInBackground(): Promise<void> {
  if (await waitForCalendarReader(READER_TIMEOUT_MS)) await requestCalendarRead('background')
}

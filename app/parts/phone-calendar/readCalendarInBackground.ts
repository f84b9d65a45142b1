import {
  requestCalendarRead,
  waitForCalendarReader,
} from '@fendles/client/phone-calendar/requestCalendarRead'

export const CALENDAR_READ_TASK = 'fendles-apple-calendar-read'
export const CALENDAR_READ_MINUTES = 15

/** How long to wait for the library to open. */
const READER_TIMEOUT_MS = 15_000

export async function readCalendarInBackground(): Promise<void> {
  if (await waitForCalendarReader(READER_TIMEOUT_MS)) await requestCalendarRead('background')
}

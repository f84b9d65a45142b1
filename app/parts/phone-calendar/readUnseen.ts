import { requestStoreRead, storeReaderComes } from '@fendles/client/phone-calendar/requestStoreRead'

export const READ_UNSEEN_TASK = 'fendles-apple-calendar-read'
export const READ_UNSEEN_MINUTES = 15

/** The phone gives such work half a minute. */
const OPENING_LIMIT_MS = 15_000

/**
 * Reads the phone's calendar while nobody looks. Only into the library that opens for the person who is
 * signed in: after a sign-out none does.
 */
export async function readUnseen(): Promise<void> {
  if (await storeReaderComes(OPENING_LIMIT_MS)) await requestStoreRead('background')
}

import { newId } from '@fendles/core/ids/recordId'
import { secureStore } from './secureStore'

const KEY = 'fendles.appleCalendar.installId'

/** Tells this install from the person's others. Fails while the key store can't be reached. */
export async function getInstallId(): Promise<string> {
  const stored = await secureStore.read(KEY)
  if (stored) return stored
  const id = newId()
  await secureStore.write(KEY, id)
  return id
}

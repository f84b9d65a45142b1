import { newId } from '@fendles/core/ids/recordId'
import { secureStore } from './secureStore'

const KEY = 'fendles.appleCalendar.installId'

let known: Promise<string> | null = null

/** Tells this install from the person's others. Fails while the key store can't be reached. */
export function getInstallId(): Promise<string> {
  known ??= readOrMakeId().catch((error) => {
    known = null
    throw error
  })
  return known
}

async function readOrMakeId(): Promise<string> {
  const stored = await secureStore.readOfDevice(KEY)
  if (stored) return stored
  const id = newId()
  await secureStore.writeOfDevice(KEY, id)
  return id
}

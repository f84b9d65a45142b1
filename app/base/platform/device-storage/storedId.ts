import { newId } from '@fendles/core/ids/recordId'
import { secureStore } from './secureStore'

/** The returned function rejects until the phone is first unlocked after a restart. */
export function storedId(key: string): () => Promise<string> {
  let cached: Promise<string> | null = null
  return () => {
    cached ??= readOrMakeId(key).catch((error) => {
      cached = null
      throw error
    })
    return cached
  }
}

async function readOrMakeId(key: string): Promise<string> {
  const stored = await secureStore.readDeviceValue(key)
  if (stored) return stored
  const id = newId()
  await secureStore.writeDeviceValue(key, id)
  return id
}

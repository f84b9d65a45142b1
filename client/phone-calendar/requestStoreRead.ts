import { createListeners } from '@fendles/core/values/createListeners'

/** Why the phone's calendar is to be read into the library. */
export type StoreReadReason =
  'front' | 'timer' | 'chunk' | 'edit' | 'background' | 'connect' | 'switch' | 'retry'

type StoreReader = (reason: StoreReadReason) => Promise<void>

let reader: StoreReader | null = null
const arrivals = createListeners()

/** For the phone that reads its calendar, while its library is open; null before that closes. */
export function connectStoreReader(next: StoreReader | null): void {
  reader = next
  if (next) arrivals.tell()
}

/** Whether a library with a calendar to read is open, or opens in time. */
export function storeReaderComes(limitMs: number): Promise<boolean> {
  if (reader) return Promise.resolve(true)
  return new Promise((resolve) => {
    const finish = (hasCome: boolean) => {
      clearTimeout(timer)
      stopListening()
      resolve(hasCome)
    }
    const timer = setTimeout(() => finish(false), limitMs)
    const stopListening = arrivals.subscribe(() => finish(true))
  })
}

/** Asks for a reading. On all other devices there is nothing to read. */
export async function requestStoreRead(reason: StoreReadReason): Promise<void> {
  await reader?.(reason)
}

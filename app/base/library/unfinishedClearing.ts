import type { PhoneFacts } from '../platform/device-storage/createPhoneFacts'

export type UnfinishedClearing = ReturnType<typeof createUnfinishedClearing>

/**
 * Remembers that the person is clearing their library from this device, so that the next start can finish it if the app
 * closes in the meantime.
 */
export function createUnfinishedClearing(store: PhoneFacts) {
  return {
    begin: () => store.set('unfinished_clearing', 'yes'),
    exists: () => store.get('unfinished_clearing') !== null,
    end: () => store.remove('unfinished_clearing'),
  }
}

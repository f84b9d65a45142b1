import type { DeviceStore } from '../platform/device-storage/deviceFacts'

export type UnfinishedClearing = ReturnType<typeof createUnfinishedClearing>

/**
 * Remembers that the person is clearing their library from this device, so that the next start can finish it if the app
 * closes in the meantime.
 */
export function createUnfinishedClearing(store: DeviceStore) {
  return {
    begin: () => store.set('unfinished_clearing', 'yes'),
    exists: () => store.get('unfinished_clearing') !== null,
    end: () => store.remove('unfinished_clearing'),
  }
}

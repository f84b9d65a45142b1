import { Schema } from '@powersync/common'
import { expect, test, vi } from 'vitest'
import { databasePlatform } from './libraryDatabase.web'

// A simulated browser. Only locks and messages between windows are real.
vi.hoisted(() => {
  vi.stubGlobal('Worker', class extends EventTarget {})
  const storage = { getDirectory: async () => ({}) }
  vi.stubGlobal('navigator', { locks: navigator.locks, storage })
})
vi.mock('@powersync/web', async (original) => ({
  ...(await original<object>()),
  PowerSyncDatabase: class {
    init = async () => {}
  },
}))

test('reports that another window wants to open the library, even while this one is opening it', async () => {
  const lock = 'fendles-file:library.db'
  const { promise: closed, resolve: close } = Promise.withResolvers<void>()
  void navigator.locks.request(lock, () => closed)
  const onWanted = vi.fn()
  const file = { fileName: 'library.db', schema: new Schema({}) }
  const opening = databasePlatform.openDatabase({ ...file, takeOver: true, onWanted })
  await expect.poll(async () => (await navigator.locks.query()).pending).toHaveLength(1)

  const otherWindow = new BroadcastChannel(lock)
  otherWindow.postMessage('wanted')
  await new Promise((resolve) => setTimeout(resolve, 50))
  close()
  await opening
  await expect.poll(() => onWanted, { timeout: 5000 }).toHaveBeenCalledOnce()
  otherWindow.close()
})

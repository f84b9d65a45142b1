import { createListeners } from '@fendles/core/values/createListeners'
import { createPhoneFacts } from '../../base/platform/device-storage/createPhoneFacts'
import type { UpdateState, UpdatesPort } from '../../base/platform/updates/updatesPort'

/** A fake update service that the test controls. */
export function testUpdates(channel: string | null = 'main') {
  const listeners = createListeners()
  let state: UpdateState = { available: null, isDownloading: false, ready: null }
  const server = { offers: null as string | null, isReachable: true }
  const calls: string[] = []
  const set = (change: Partial<UpdateState>) => {
    state = { ...state, ...change }
    listeners.tell()
  }
  const failIfUnreachable = () => {
    if (!server.isReachable) throw new Error('offline')
  }
  const port: UpdatesPort = {
    channel,
    runtimeVersion: '1',
    madeAt: null,
    getState: () => state,
    subscribe: listeners.subscribe,
    check: async () => {
      calls.push('check')
      failIfUnreachable()
      set({ available: server.offers })
      return server.offers !== null
    },
    download: async () => {
      calls.push('download')
      failIfUnreachable()
      set({ ready: server.offers })
    },
    restart: async () => void calls.push('restart'),
    follow: (name) => calls.push(`follow ${name}`),
  }
  return { port, server, calls, set }
}

export function testFacts() {
  let text: string | null = ''
  return createPhoneFacts({ read: () => text, write: (next) => (text = next) })
}

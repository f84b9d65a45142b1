// Only for tests and the developers' pages.

import type { LibraryStatus } from '@fendles/client/library/statusStore'
import { NOTHING_UNSENT } from '@fendles/client/library/unsentWork'

export const inStep: LibraryStatus = {
  storageProblem: null,
  network: 'online',
  connection: 'online',
  trouble: null,
  cutOffMinutes: 0,
  serverSilentMinutes: null,
  firstLoadComplete: true,
  downloadProgress: null,
  isDownloadLarge: false,
  lastSyncedAt: Date.parse('2026-05-04T09:55:00Z'),
  searchIndex: 'ready',
  unsent: NOTHING_UNSENT,
}

export const offline = { network: 'offline', connection: 'offline' } as const

export const waiting = (changes: number) => ({
  unsent: { ...NOTHING_UNSENT, changes, total: changes, sendable: changes },
})

import { share_people } from '@fendles/core/schema/sharingTables'
import type { ShareTarget } from '@fendles/core/wire/sharing'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { sharingApi, sharingFailureOf } from '../../base/api/sharingApi'
import { phoneClient } from '../../base/library/phoneClient'
import { network } from '../../base/platform/network'
import { createShareWindow } from './createShareWindow'
import { reloadSharing } from './sharingQueries'

export function useShareWindow(target: ShareTarget) {
  const [store] = useState(() =>
    createShareWindow(target, {
      ...sharingApi,
      sendChanges: () => phoneClient().flush(),
      failureOf: sharingFailureOf,
      onChanged: reloadSharing,
    }),
  )
  useEffect(() => {
    void store.load()
    const stops = [
      network.subscribe(() => network.isOnline() && store.reconnected()),
      // Somebody may accept an invitation or leave while the sheet is open.
      phoneClient().db.onChange([share_people.name], () => void store.load()),
    ]
    return () => {
      for (const stop of stops) stop()
    }
  }, [store])
  return { store, view: useSyncExternalStore(store.subscribe, store.get) }
}

import { combineReads } from '@fendles/app/base/library/combineReads'
import { refreshClient } from '@fendles/app/base/library/refreshClient'
import { useClient, useStatus } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useSyncStatus } from '@fendles/app/base/library/useSyncStatus'
import { fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import {
  type PendingDelete,
  type PendingFendle,
  type PendingMerge,
  pendingDeletesRead,
  pendingFendlesRead,
  pendingMergesRead,
} from '@fendles/client/reads/notes/suggestions'
import type { ChangeSetSummary } from '@fendles/core/wire/librarian'
import { refreshLibrarian } from '../librarianReads'
import { useOpenChangeSets } from './openChangeSets'
import { pendingSuggestions } from './pendingSuggestions'
import type { SourceState, WaitingSources } from './waitingSources'

type SuggestionsWaiting = {
  /** How many changes are suggested, without `plans`. */
  count: number
  merges: PendingMerge[]
  deletes: PendingDelete[]
  fendles: PendingFendle[]
  /** Open change sets, and the latest one that the Librarian applied by itself in the past day. */
  changeSets: ChangeSetSummary[]
  /** Change sets that would reorganize the whole library. */
  plans: ChangeSetSummary[]
  sources: WaitingSources
  retry(): Promise<void>
}

/** All screens use this, so that they show the same number. */
export function useSuggestionsWaiting(): SuggestionsWaiting {
  const client = useClient()
  const merges = useRead(pendingMergesRead())
  const deletes = useRead(pendingDeletesRead())
  const suggested = useRead(pendingFendlesRead())
  const tree = useRead(suggested.data.length > 0 ? fendleTreeRead() : null)
  const fendles = pendingSuggestions(suggested.data, tree.data)
  const open = useOpenChangeSets()
  const all = open.data ?? []
  const changeSets = all.filter(({ source }) => !isPlan(source))
  const inSets = changeSets.reduce((sum, { openActionCount }) => sum + (openActionCount ?? 0), 0)
  const local = combineReads(merges, deletes, suggested)
  return {
    count: merges.data.length + deletes.data.length + fendles.length + inSets,
    merges: merges.data,
    deletes: deletes.data,
    fendles,
    changeSets,
    plans: all.filter(({ source, openActionCount }) => isPlan(source) && openActionCount !== 0),
    sources: {
      ...useSyncFacts(),
      library: stateOf({ isRead: local.isFetched, isError: local.isError }),
      changeSets: stateOf({ isRead: open.isSuccess, isError: open.isError }),
      // `useCatchUp` replaces this number, because only it loads the changes themselves.
      unreadableChanges: 0,
    },
    async retry() {
      await refreshClient(client)
      await refreshLibrarian()
      local.refetch()
    },
  }
}

const isPlan = (source: string) => source === 'rebuild'

function useSyncFacts() {
  const status = useSyncStatus()
  const { network } = useStatus()
  return {
    isOffline: network === 'offline',
    syncTrouble: status.kind === 'error' ? status.title : null,
  }
}

function stateOf({ isRead, isError }: { isRead: boolean; isError: boolean }): SourceState {
  if (isError) return 'failed'
  return isRead ? 'ok' : 'pending'
}

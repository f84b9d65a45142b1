import type { LibraryStatus } from '@fendles/client/library/statusStore'
import {
  NOTHING_UNSENT,
  type UnsentApproval,
  type UnsentCounts,
} from '@fendles/client/library/unsentWork'
import type { PhoneRuntime } from './createPhoneRuntime'
import { PhoneClientNotOpenError, phoneClientIfOpen } from './phoneClient'

/** The result of sending everything. */
export type FlushOutcome =
  | 'done'
  /** What is left can't be sent now, for example unfinished notes and refused changes. */
  | 'kept_here'
  /**
   * Only files are left. They aren't sent automatically, because their upload failed or the server refused their note
   * or recording.
   */
  | 'refused'
  /** Like `refused`, but other unsent data is left too. */
  | 'refused_some'
  | 'offline'
  /** The device was signed out elsewhere, or the server no longer knows its sign-in. */
  | 'signed_out'
  /** The server has lost a part of the library, and this device hasn't given back everything yet. */
  | 'giving_back'
  | 'no_answer'
  | 'failed'

/** Don't keep the returned object. It only works on the library that is open now. */
export function phoneSessionDeps(runtime: PhoneRuntime) {
  const client = phoneClientIfOpen()
  /**
   * The unsent changes the person was last told about. `clearLocalDatabase` refuses to delete any others, unless the
   * account was deleted.
   */
  let counted: UnsentApproval | undefined

  return {
    countPendingOps: async () => client?.status.getSnapshot().unsent.sendable ?? 0,

    async countEverythingUnsent(): Promise<number> {
      const left = client && (await client.findUnsentWork())
      counted = left?.approval
      return (left?.unsent.total ?? 0) + (client ? await runtime.countOlderWork(client) : 0)
    },

    /** Counts what an export would lack. It never contains drafts or other people's notes. */
    async countUnsentChanges(): Promise<number> {
      if (!client) return 0
      const unsent = (await client.findUnsentWork())?.unsent ?? NOTHING_UNSENT
      const changes = unsent.total - unsent.unfinishedNotes - unsent.lostNotes
      return changes + (await runtime.countOlderWork(client))
    },

    async pushPendingOps(): Promise<FlushOutcome> {
      try {
        if (!client) return 'done'
        const left = await client.flush()
        const total = left.total + (await runtime.countOlderWork(client))
        return flushOutcome({ ...left, total }, client.status.getSnapshot())
      } catch {
        return 'failed'
      }
    },

    clearSessionState: runtime.signOutKeepingCopy,

    async clearLocalDatabase({ accountDeleted = false } = {}): Promise<void> {
      if (!client) throw new PhoneClientNotOpenError()
      await runtime.clearEverything(client, { discard: counted, accountDeleted })
    },

    reopenIfSignedIn: runtime.signOutDidNotHappen,
    isSignedIn: runtime.isSignedIn,
  }
}

export function flushOutcome(
  { total, sendable, failedFiles, blockedFiles, onlyHere }: UnsentCounts,
  { network, trouble }: Pick<LibraryStatus, 'network' | 'trouble'>,
): FlushOutcome {
  if (total > 0 && trouble?.kind === 'refused') return 'signed_out'
  const refused = failedFiles + blockedFiles
  if (refused > 0) return refused === total ? 'refused' : 'refused_some'
  if (total === 0) return 'done'
  if (onlyHere > 0 && network === 'online') return 'giving_back'
  if (sendable === 0) return 'kept_here'
  return network === 'offline' ? 'offline' : 'no_answer'
}

import type { UnsentApproval, UnsentCounts } from '@fendles/client/library/unsentWork'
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

    /** Leaves out drafts, which aren't part of the library yet. */
    async countUnsentChanges(): Promise<number> {
      if (!client) return 0
      const left = await client.findUnsentWork()
      const changes = left ? left.unsent.total - left.unsent.unfinishedNotes : 0
      return changes + (await runtime.countOlderWork(client))
    },

    async pushPendingOps(): Promise<FlushOutcome> {
      try {
        if (!client) return 'done'
        const left = await client.flush()
        const total = left.total + (await runtime.countOlderWork(client))
        return flushOutcome({ ...left, total }, client.status.getSnapshot().network)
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
  { total, sendable, failedFiles, blockedFiles }: UnsentCounts,
  network: 'online' | 'offline',
): FlushOutcome {
  const refused = failedFiles + blockedFiles
  if (refused > 0) return refused === total ? 'refused' : 'refused_some'
  if (total === 0) return 'done'
  if (sendable === 0) return 'kept_here'
  return network === 'offline' ? 'offline' : 'no_answer'
}

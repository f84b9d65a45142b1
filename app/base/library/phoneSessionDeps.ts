import type { UnsentApproval, UnsentCounts } from '@fendles/client/library/unsentWork'
import type { PhoneRuntime } from './createPhoneRuntime'
import { PhoneClientNotOpenError, phoneClientIfOpen } from './phoneClient'

/** What became of sending everything before a sign-out. */
export type FlushOutcome =
  | 'done'
  /** What is left never leaves by itself: unfinished notes, refused changes, kept words. */
  | 'kept_here'
  /** Only files that the server doesn't take are left. */
  | 'refused'
  | 'refused_some'
  | 'offline'
  | 'no_answer'
  | 'failed'

/**
 * The phone's part in signing out, clearing the phone and deleting the account. Make one set for
 * each run: it stays with the library that is open now.
 */
export function phoneSessionDeps(runtime: PhoneRuntime) {
  const client = phoneClientIfOpen()
  /** What the person was last told of. Only that goes without another question. */
  let counted: UnsentApproval | undefined

  return {
    /** What leaves by itself once the server can be reached. */
    countPendingOps: async () => client?.status.getSnapshot().unsent.sendable ?? 0,

    /** Everything that would be lost with the library. */
    async countEverythingUnsent(): Promise<number> {
      const left = client && (await client.findUnsentWork())
      counted = left?.approval
      return (left?.unsent.total ?? 0) + (client ? await runtime.countOlderWork(client) : 0)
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

    stillSignedIn: runtime.signOutDidNotHappen,
    isSignedIn: runtime.isSignedIn,
  }
}

export function flushOutcome(
  { total, sendable, parked, held }: UnsentCounts,
  network: 'online' | 'offline',
): FlushOutcome {
  const refused = parked + held
  if (refused > 0) return refused === total ? 'refused' : 'refused_some'
  if (total === 0) return 'done'
  if (sendable === 0) return 'kept_here'
  return network === 'offline' ? 'offline' : 'no_answer'
}

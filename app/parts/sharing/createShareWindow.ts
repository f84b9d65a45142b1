import { type ShareRow, shareRows } from '@fendles/core/sharing/shareRows'
import { type SharingFailure, sharingProblem } from '@fendles/core/sharing/sharingProblem'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import {
  type MemberRole,
  type Share,
  type ShareListing,
  type ShareTarget,
  type StoppedSharing,
  shareEmailSchema,
} from '@fendles/core/wire/sharing'

type Port = {
  shares(target: ShareTarget): Promise<ShareListing>
  invite(target: ShareTarget, email: string, role: MemberRole): Promise<unknown>
  setRole(target: ShareTarget, share: Share, role: MemberRole): Promise<unknown>
  remove(target: ShareTarget, share: Share): Promise<Share>
  stop(target: ShareTarget, accessRevision: number): Promise<StoppedSharing>
  /**
   * Uploads pending changes. Without them, the server may not have the shared note or fendle yet. `sendable` is how many
   * are left.
   */
  sendChanges(): Promise<{ sendable: number }>
  failureOf(error: unknown): SharingFailure
  /** Called after each change on the server. */
  onChanged(): void
}

export type ShareWindowView = {
  list: ShareWindowList
  /** Whether a change is being sent. Further changes are ignored until it is done. */
  isBusy: boolean
  /** Why a change or reload failed. */
  problem: string | null
}

type ShareWindowList =
  | { status: 'loading' }
  | { status: 'failed'; problem: string }
  | ({ status: 'ready'; rows: ShareRow[] } & ShareListing)

export type ShareWindowStore = ReturnType<typeof createShareWindow>

/**
 * Changes are shown only after the server has confirmed them and the list has been reloaded, so nothing ever has to be
 * reverted.
 */
export function createShareWindow(target: ShareTarget, port: Port) {
  const { kind } = target
  const view = createObservableValue<ShareWindowView>({
    list: { status: 'loading' },
    isBusy: false,
    problem: null,
  })
  let latestRead = 0
  let areChangesSent = false

  const show = (change: Partial<ShareWindowView>) => view.set({ ...view.get(), ...change })

  async function load(): Promise<void> {
    latestRead += 1
    const read = latestRead
    // Ignores responses to older requests, which would show an outdated list.
    const showList = (change: Partial<ShareWindowView>) => read === latestRead && show(change)
    try {
      areChangesSent = (await port.sendChanges()).sendable === 0
      const listing = await port.shares(target)
      showList({ list: { ...listing, status: 'ready', rows: shareRows(listing.shares) } })
    } catch (error) {
      const problem = problemOf(error, `load who has this ${kind}`)
      const hasRows = view.get().list.status === 'ready'
      showList(hasRows ? { problem } : { list: { status: 'failed', problem } })
    }
  }

  /** Returns null if the request fails, and shows the problem. Also null while another change is being sent. */
  async function change<Changed>(request: () => Promise<Changed>): Promise<Changed | null> {
    if (view.get().isBusy) return null
    show({ isBusy: true, problem: null })
    try {
      const changed = await request()
      port.onChanged()
      await load()
      return changed
    } catch (error) {
      const problem = problemOf(error, `change who this ${kind} is shared with`)
      // The server may have refused the change because the list was out of date.
      if (port.failureOf(error).kind !== 'offline') await load()
      show({ problem })
      return null
    } finally {
      show({ isBusy: false })
    }
  }

  function problemOf(error: unknown, doing: string): string {
    const failure = port.failureOf(error)
    const isUnknown = failure.kind === 'http' && failure.status === 404
    return isUnknown && !areChangesSent
      ? `This ${kind} hasn’t reached the server yet. Try again in a moment.`
      : sharingProblem(failure, { doing, kind })
  }

  return {
    get: view.get,
    subscribe: view.subscribe,
    load,

    /** Reloads the list, and no longer shows why an earlier request failed. */
    retry(): Promise<void> {
      show({ problem: null })
      return load()
    },

    /** Returns whether the invitation was sent. */
    async invite(typed: string, role: MemberRole): Promise<boolean> {
      const email = shareEmailSchema.safeParse(typed).data
      if (email === undefined) {
        show({ problem: 'Enter a valid email address.' })
        return false
      }
      return (await change(() => port.invite(target, email, role))) !== null
    },

    /** Returns whether the role has changed. */
    async setRole({ share }: ShareRow, role: MemberRole): Promise<boolean> {
      if (share.role === role) return false
      return (await change(() => port.setRole(target, share, role))) !== null
    },

    /** Returns the ended share, which is needed to undo this. */
    remove: ({ share }: ShareRow) => change(() => port.remove(target, share)),

    stop(): Promise<StoppedSharing | null> {
      const { list } = view.get()
      if (list.status !== 'ready') return Promise.resolve(null)
      return change(() => port.stop(target, list.access.accessRevision))
    },
  }
}

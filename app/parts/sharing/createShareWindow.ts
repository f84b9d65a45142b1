import { type ShareRow, shareRows } from '@fendles/core/sharing/shareRows'
import { type SharingFailure, sharingProblem } from '@fendles/core/sharing/sharingProblem'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import {
  type Share,
  type SharedRole,
  type ShareListing,
  type ShareTarget,
  type StoppedSharing,
  shareEmailSchema,
} from '@fendles/core/wire/sharing'

type Port = {
  shares(target: ShareTarget): Promise<ShareListing>
  invite(target: ShareTarget, email: string, role: SharedRole): Promise<unknown>
  setRole(target: ShareTarget, share: Share, role: SharedRole): Promise<unknown>
  remove(target: ShareTarget, share: Share): Promise<Share>
  stop(target: ShareTarget, accessRevision: number): Promise<StoppedSharing>
  /** Sends what waits on this device: the server may not know yet what is to be shared. */
  sendChanges(): Promise<unknown>
  failureOf(error: unknown): SharingFailure
  /** The server has another list now. */
  onChanged(): void
}

export type ShareWindowView = {
  list: ShareWindowList
  /** A change is on its way. Until it has ended there is no other. */
  isBusy: boolean
  /** Why the last change failed, or the list couldn't be read again. */
  problem: string | null
}

type ShareWindowList =
  | { status: 'loading' }
  | { status: 'failed'; problem: string }
  | ({ status: 'ready'; rows: ShareRow[] } & Pick<ShareListing, 'access' | 'contents'>)

export type ShareWindow = ReturnType<typeof createShareWindow>

/**
 * Who has a note or fendle, and how its owner changes that. Nothing changes here before the server
 * has answered, so there is never anything to take back: after each change, the list is read again.
 */
export function createShareWindow(target: ShareTarget, port: Port) {
  const { kind } = target
  const view = createWatchedValue<ShareWindowView>({
    list: { status: 'loading' },
    isBusy: false,
    problem: null,
  })
  let latestRead = 0

  const show = (change: Partial<ShareWindowView>) => view.set({ ...view.get(), ...change })

  async function load(): Promise<void> {
    latestRead += 1
    const read = latestRead
    // An answer that was overtaken would bring back how it was.
    const showList = (change: Partial<ShareWindowView>) => read === latestRead && show(change)
    try {
      await port.sendChanges()
      const { shares, access, contents } = await port.shares(target)
      const rows = shareRows(shares)
      showList({ list: { status: 'ready', access, contents, rows } })
    } catch (error) {
      const problem = problemOf(error, `load who has this ${kind}`)
      const hasRows = view.get().list.status === 'ready'
      showList(hasRows ? { problem } : { list: { status: 'failed', problem } })
    }
  }

  /** Null where it failed, which the window then shows. */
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
      if (port.failureOf(error).kind !== 'offline') await load()
      show({ problem })
      return null
    } finally {
      show({ isBusy: false })
    }
  }

  const problemOf = (error: unknown, doing: string) =>
    sharingProblem(port.failureOf(error), { doing, kind })

  return {
    get: view.get,
    subscribe: view.subscribe,
    load,

    /** What failed without a connection may work now. */
    reconnected(): Promise<void> {
      show({ problem: null })
      return load()
    },

    /** Gives whether the invitation is out. */
    async invite(typed: string, role: SharedRole): Promise<boolean> {
      const email = shareEmailSchema.safeParse(typed).data
      if (email === undefined) {
        show({ problem: 'Enter a valid email address.' })
        return false
      }
      return (await change(() => port.invite(target, email, role))) !== null
    },

    async setRole({ share }: ShareRow, role: SharedRole): Promise<void> {
      if (share.role !== role) await change(() => port.setRole(target, share, role))
    },

    /** Gives the ended share, to undo that. */
    remove: ({ share }: ShareRow) => change(() => port.remove(target, share)),

    stop(): Promise<StoppedSharing | null> {
      const { list } = view.get()
      if (list.status !== 'ready') return Promise.resolve(null)
      return change(() => port.stop(target, list.access.accessRevision))
    },
  }
}

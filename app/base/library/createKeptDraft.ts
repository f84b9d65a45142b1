import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { appLog } from '../frame/appLog'

type Storing<Draft> = {
  empty: Draft
  /** What was left when the app ended. */
  read(): Promise<Draft | null>
  keep(now: Draft): Promise<unknown>
  /** Somebody may be typing before that is read. */
  join(earlier: Draft, now: Draft): Draft
}

/** What somebody is writing. The phone keeps it from the first letter on, in case that the app ends. */
export function createKeptDraft<Draft>(client: LibraryClient, storing: Storing<Draft>) {
  const { empty, read, keep, join } = storing
  const { get, set, subscribe } = createWatchedValue(empty)
  const reading = read().then(
    (earlier) => earlier && set(join(earlier, get())),
    (error) => appLog.warn('draft.read', { cause: String(error) }),
  )
  const keeper = createPacedWork(async () => {
    // Else the first letters would take the place of what is still being read.
    await reading
    try {
      await keep(get())
    } catch (error) {
      if (client.phase === 'closed') void keeper.stop()
      throw error
    }
  }, TYPING_PACE)

  return {
    get,
    subscribe,
    change(next: Draft): void {
      set(next)
      keeper.ask()
    },
    /** Leaves what is kept as it is. */
    show: set,
  }
}

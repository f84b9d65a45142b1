import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { appLog } from '../frame/appLog'

type Storing<Draft> = {
  empty: Draft
  read(): Promise<Draft | null>
  keep(draft: Draft): Promise<unknown>
  /** Combines the stored draft with text typed before it was read. */
  join(stored: Draft, typed: Draft): Draft
}

export function createStoredDraft<Draft>(client: LibraryClient, storing: Storing<Draft>) {
  const { empty, read, keep, join } = storing
  const { get, set, subscribe } = createObservableValue(empty)
  const reading = read().then(
    (stored) => stored && set(join(stored, get())),
    (error) => appLog.warn('draft.read', { cause: String(error) }),
  )
  const keeper = createPacedWork(async () => {
    // Wait for the stored draft first; otherwise the first letters would overwrite it.
    await reading
    try {
      await keep(get())
    } catch (error) {
      if (client.phase === 'closed') void keeper.stop()
      else if (!keeper.isFailing()) client.onError('saving a draft', error)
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
    /** Changes the draft without storing it. */
    show: set,
  }
}

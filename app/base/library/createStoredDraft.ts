import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import { backUpTyping } from '@fendles/client/writes/backUpTyping'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { appLog } from '../frame/appLog'

type Storing<Draft> = {
  empty: Draft
  /** The draft's name in `client_state`. */
  name: string
  /** Null for an empty draft. */
  serialize(draft: Draft): string | null
  read(): Promise<Draft | null>
  /** Stores what `serialize` returned for the current draft. */
  keep(text: string | null): Promise<unknown>
  /** Combines the stored draft with text typed before it was read. */
  join(stored: Draft, typed: Draft): Draft
}

export function createStoredDraft<Draft>(client: LibraryClient, storing: Storing<Draft>) {
  const { empty, name, serialize, read, keep, join } = storing
  const { get, set, subscribe } = createObservableValue(empty)
  let isRead = false
  let isKept = true
  const reading = read()
    .then(
      (stored) => stored && set(join(stored, get())),
      (error) => appLog.warn('draft.read', { cause: String(error) }),
    )
    .then(() => {
      isRead = true
    })
  const keeper = createPacedWork(async () => {
    // Wait for the stored draft first; otherwise the first letters would overwrite it.
    await reading
    isKept = true // Changes in the meantime set this to false again.
    try {
      await keep(serialize(get()))
      if (isKept) backUpTyping(client, name, null)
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
      isKept = false
      // Until the stored draft is read, a backup would lack its text.
      if (isRead) backUpTyping(client, name, serialize(next))
      keeper.ask()
    },
    /** Changes the draft without storing it. */
    show: set,
  }
}

import { readLibraryFact, writeLibraryFact } from '@fendles/client/database/libraryFactTable'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import { backUpTyping, deleteBackup, rememberSaved } from '@fendles/client/writes/backUpTyping'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { appLog } from '../frame/appLog'

type Storing<Draft> = {
  empty: Draft
  /** The library fact that the draft is stored in. */
  name: string
  /** Null for an empty draft. */
  serialize(draft: Draft): string | null
  parse(text: string | null): Draft | null
  /** Combines the stored draft with text typed before it was read. */
  join(stored: Draft, typed: Draft): Draft
}

/**
 * Keeps what somebody is typing, in case the app closes. It is written to the library at intervals, and until then to a
 * backup, because a page that closes can't wait for the database.
 */
export function createStoredDraft<Draft>(client: LibraryClient, storing: Storing<Draft>) {
  const { empty, name, serialize, parse, join } = storing
  const { get, set, subscribe } = createObservableValue(empty)
  let isRead = false
  let isKept = true

  const backUp = () => backUpTyping(client, { name, text: serialize(get()) })

  async function read(): Promise<void> {
    const text = await readLibraryFact(client.db, name)
    rememberSaved(client.db, name, text)
    const stored = parse(text)
    if (stored) set(join(stored, get()))
  }
  const reading = read()
    .catch((error) => appLog.warn('draft.read', { cause: String(error) }))
    .then(() => {
      isRead = true
      if (!isKept) backUp()
    })

  async function keep({ tx }: WriteContext): Promise<void> {
    const text = serialize(get())
    rememberSaved(client.db, name, text)
    await writeLibraryFact(tx, name, text)
  }
  const keeper = createPacedWork(async () => {
    // Wait for the stored draft first; otherwise the first letters would overwrite it.
    await reading
    isKept = true // Changes in the meantime set this to false again.
    try {
      await client.write(keep)
      if (isKept) deleteBackup(client, name)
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
      if (isRead) backUp()
      keeper.ask()
    },
    /** Changes the draft without storing it. */
    show: set,
  }
}

import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import type { UnfinishedLine } from '@fendles/client/writes/notes/unfinishedLine'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { appLog } from '../../../base/frame/appLog'

type Line = { text: string }

export type KeptLine<Draft extends Line> = ReturnType<typeof createKeptLine<Draft>>

/**
 * Gives the unfinished line of a library. The phone keeps it from the first letter until it is saved,
 * and a box that opens again goes on with it.
 */
export function keptLines<Draft extends Line>(empty: Draft, stored: UnfinishedLine<Draft>) {
  const kept = new WeakMap<LibraryClient, KeptLine<Draft>>()
  return (client: LibraryClient): KeptLine<Draft> => {
    const known = kept.get(client) ?? createKeptLine(client, { empty, stored })
    kept.set(client, known)
    return known
  }
}

function createKeptLine<Draft extends Line>(
  client: LibraryClient,
  { empty, stored }: { empty: Draft; stored: UnfinishedLine<Draft> },
) {
  const { get, set, subscribe } = createWatchedValue(empty)
  const keeper = createPacedWork(keep, TYPING_PACE)
  let beingSaved = empty

  function change(next: Draft): void {
    set(next)
    keeper.ask()
  }

  async function keep(): Promise<void> {
    try {
      await client.write(stored.keep, get().text === '' ? beingSaved : get())
    } catch (error) {
      if (client.phase === 'closed') void keeper.stop()
      throw error
    }
  }

  stored.read(client.db).then(
    // Somebody may be typing already.
    (earlier) => earlier && set({ ...earlier, text: earlier.text + get().text }),
    (error) => appLog.warn('capture.open_line', { cause: String(error) }),
  )
  return {
    get,
    subscribe,
    change,
    /** Makes room for the next one. The phone keeps this one until it is saved. */
    take(): void {
      beingSaved = get()
      set(empty)
    },
    /** Lets it go in the write that saves it. The next one may have been begun meanwhile. */
    async letGo(ctx: WriteContext): Promise<void> {
      beingSaved = empty
      await stored.keep(ctx, get())
    },
    /** It couldn't be saved. False: another one was begun in its place. */
    giveBack(line: Draft): boolean {
      beingSaved = empty
      const isFree = get().text.trim() === ''
      if (isFree) change(line)
      return isFree
    },
  }
}

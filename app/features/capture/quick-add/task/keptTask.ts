import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { createPacedWork, TYPING_PACE } from '@fendles/client/sync/pacedWork'
import { keepUnfinishedTask, readUnfinishedTask } from '@fendles/client/writes/notes/unfinishedTask'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { appLog } from '../../../../base/frame/appLog'
import { EMPTY_DRAFT, type TaskDraft, withText } from './taskDraft'

export type KeptTask = ReturnType<typeof createKeptTask>

/** By library, so that a box that opens again goes on with the same words. */
const kept = new WeakMap<LibraryClient, KeptTask>()

/** The unfinished task. The phone keeps it from the first letter until it is saved. */
export function keptTaskOf(client: LibraryClient): KeptTask {
  const known = kept.get(client) ?? createKeptTask(client)
  kept.set(client, known)
  return known
}

function createKeptTask(client: LibraryClient) {
  const { get, set, subscribe } = createWatchedValue(EMPTY_DRAFT)
  const keeper = createPacedWork(keep, TYPING_PACE)
  let beingSaved = EMPTY_DRAFT

  function change(next: TaskDraft): void {
    set(next)
    keeper.ask()
  }

  async function keep(): Promise<void> {
    try {
      await client.write(keepUnfinishedTask, get().text === '' ? beingSaved : get())
    } catch (error) {
      if (client.phase === 'closed') void keeper.stop()
      throw error
    }
  }

  readUnfinishedTask(client.db).then(
    // Somebody may be typing already.
    (earlier) => earlier && set(withText(earlier, earlier.text + get().text)),
    (error) => appLog.warn('capture.open_task', { cause: String(error) }),
  )
  return {
    get,
    subscribe,
    change,
    /** Makes room for the next task. The phone keeps this one until it is saved. */
    take(): void {
      beingSaved = get()
      set(EMPTY_DRAFT)
    },
    /** Lets it go in the write that saves it. The next one may have been begun meanwhile. */
    async letGo(ctx: WriteContext): Promise<void> {
      beingSaved = EMPTY_DRAFT
      await keepUnfinishedTask(ctx, get())
    },
    /** It couldn't be saved. False: another one was begun in its place. */
    giveBack(task: TaskDraft): boolean {
      beingSaved = EMPTY_DRAFT
      const isFree = get().text.trim() === ''
      if (isFree) change(task)
      return isFree
    },
  }
}

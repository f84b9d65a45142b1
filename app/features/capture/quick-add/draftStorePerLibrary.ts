import { appLog } from '@fendles/app/base/frame/appLog'
import { createStoredDraft } from '@fendles/app/base/library/createStoredDraft'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { UnfinishedLineStore } from '@fendles/client/writes/notes/unfinishedLineStore'
import {
  forgetUnfinishedEdit,
  storeUnfinishedEdit,
  type UnfinishedEdit,
} from '@fendles/client/writes/unfinishedEdits'
import { isNamed, type LineDraft, withText } from './withText'

export type DraftStore<Draft extends LineDraft> = ReturnType<typeof createDraftStore<Draft>>

/**
 * Returns a function that gets a library's store for an unfinished task or event. The text is stored from the first
 * letter until the task or event is saved, so a reopened box continues with it.
 */
export function draftStorePerLibrary<Draft extends LineDraft>(
  empty: Draft,
  stored: UnfinishedLineStore<Draft>,
) {
  const stores = new WeakMap<LibraryClient, DraftStore<Draft>>()
  return (client: LibraryClient): DraftStore<Draft> => {
    const store = stores.get(client) ?? createDraftStore(client, { empty, stored })
    stores.set(client, store)
    return store
  }
}

function createDraftStore<Draft extends LineDraft>(
  client: LibraryClient,
  { empty, stored }: { empty: Draft; stored: UnfinishedLineStore<Draft> },
) {
  const join = (earlier: Draft, later: Draft): Draft => ({
    ...earlier,
    // Without the space, "on Friday" and "Buy milk" would become "on FridayBuy milk".
    text: isNamed(later) ? `${earlier.text.trimEnd()} ${later.text}` : earlier.text,
    writtenAt: Math.max(earlier.writtenAt, later.writtenAt),
  })
  const { get, subscribe, change } = createStoredDraft<Draft>(client, { empty, ...stored, join })
  const report = (error: unknown) => appLog.warn('draft.take', { cause: String(error) })
  return {
    get,
    subscribe,
    change,
    /**
     * Changes the text. Deleting all of it also resets the fendle and other choices, so that they don't apply to the
     * next line. A new line starts with the values in `beginning`.
     */
    type(typed: string, beginning: Partial<Draft> = {}): void {
      const wasNamed = isNamed(get())
      const next = withText(get(), typed)
      if (wasNamed && !isNamed(next)) change({ ...empty, text: next.text })
      else change(wasNamed ? next : { ...beginning, ...next })
    },
    /** Call this when the box is closed without saving. Returns whether there is text to continue with later. */
    leave(): boolean {
      const isBegun = isNamed(get())
      if (!isBegun) change(empty)
      return isBegun
    },
    /**
     * Clears the box for the next line. `added` is the task or event that is now being saved. If the app closes before
     * that has ended, the next start saves it.
     */
    take(added: UnfinishedEdit): void {
      storeUnfinishedEdit(client, added).catch(report)
      change(empty)
    },
    /** Restores a line that couldn't be saved, in front of the next one if that has been started. */
    giveBack(line: Draft, added: UnfinishedEdit): void {
      change(join(line, get()))
      forgetUnfinishedEdit(client, added).catch(report)
    },
  }
}

import { createKeptDraft } from '@fendles/app/base/library/createKeptDraft'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { UnfinishedLine } from '@fendles/client/writes/notes/unfinishedLine'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import { isNamed, type LineDraft, withText } from './withText'

export type KeptLine<Draft extends LineDraft> = ReturnType<typeof createKeptLine<Draft>>

/**
 * Gives the unfinished line of a library. The phone keeps it from the first letter until it is saved,
 * and a box that opens again goes on with it.
 */
export function keptLines<Draft extends LineDraft>(empty: Draft, stored: UnfinishedLine<Draft>) {
  const kept = new WeakMap<LibraryClient, KeptLine<Draft>>()
  return (client: LibraryClient): KeptLine<Draft> => {
    const known = kept.get(client) ?? createKeptLine(client, { empty, stored })
    kept.set(client, known)
    return known
  }
}

function createKeptLine<Draft extends LineDraft>(
  client: LibraryClient,
  { empty, stored }: { empty: Draft; stored: UnfinishedLine<Draft> },
) {
  let beingSaved = empty
  const { get, subscribe, change, show } = createKeptDraft<Draft>(client, {
    empty,
    read: () => stored.read(client.db),
    // What to keep is asked in its turn: by then the line may have been saved and let go.
    keep: (): Promise<void> =>
      client.write((ctx: WriteContext) => stored.keep(ctx, get().text === '' ? beingSaved : get())),
    join: (earlier, now) => ({ ...earlier, text: earlier.text + now.text }),
  })
  return {
    get,
    subscribe,
    change,
    /**
     * Once its words are gone, it's a new one: what was chosen for the last would stick to it. With its
     * first letter it takes what it has from where it is begun.
     */
    type(typed: string, beginning: Partial<Draft> = {}): void {
      const wasNamed = isNamed(get())
      const next = withText(get(), typed)
      if (wasNamed && !isNamed(next)) change({ ...empty, text: next.text })
      else change(wasNamed ? next : { ...beginning, ...next })
    },
    /** The person leaves it. Gives whether there is something to go on with. */
    leave(): boolean {
      const isBegun = isNamed(get())
      if (!isBegun) change(empty)
      return isBegun
    },
    /** Makes room for the next one. The phone keeps this one until it is saved. */
    take(): void {
      beingSaved = get()
      show(empty)
    },
    /** Lets it go in the write that saves it. The next one may have been begun meanwhile. */
    async letGo(ctx: WriteContext): Promise<void> {
      beingSaved = empty
      await stored.keep(ctx, get())
    },
    /** It couldn't be saved. False: another one was begun in its place. */
    giveBack(line: Draft): boolean {
      beingSaved = empty
      const isFree = !isNamed(get())
      if (isFree) change(line)
      return isFree
    },
  }
}

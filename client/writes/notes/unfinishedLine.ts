import { parsedJson } from '@fendles/core/values/parsedJson'
import type { z } from 'zod'
import { readDeviceState, removeClientState, writeClientState } from '../../database/clientState'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'

/** Stores a new task or event that the person hasn't saved yet. */
export type UnfinishedLine<Line> = {
  read(db: LibraryReader): Promise<Line | null>
  save(ctx: WriteContext, line: Line): Promise<void>
}

export function unfinishedLine<Line extends { text: string }>(
  kind: string,
  schema: z.ZodType<Line>,
): UnfinishedLine<Line> {
  // Signing out warns about everything stored under this prefix.
  const name = `phone-new-note:${kind}`
  return {
    async read(db) {
      return schema.safeParse(parsedJson(await readDeviceState(db, name))).data ?? null
    },
    /** Deletes the row if the text is empty. */
    async save({ tx }, line) {
      if (line.text.trim() === '') await removeClientState(tx, name)
      else await writeClientState(tx, name, JSON.stringify(line))
    },
  }
}

import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readClientState, removeClientState, writeClientState } from '../../database/clientState'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'

/** What is stored of a new task or event until the person saves it. Both are typed as a single line. */
export const lineFields = {
  /** Never contains line breaks. */
  text: z.string(),
  /** Phrases that look like a date or time but that the person marked as ordinary text. */
  dropped: z.array(z.string()).readonly(),
  /**
   * When a word such as "tomorrow" was typed, in milliseconds since 1970. It still means the same
   * day if the line is saved later. Older versions of the app didn't store this time.
   */
  writtenAt: z.number().default(() => Date.now()),
}

export type UnfinishedLineStore<Line> = {
  /** The line's name in `client_state`. */
  name: string
  /** What is stored there. Null for an empty line. */
  serialize(line: Line): string | null
  read(db: LibraryReader): Promise<Line | null>
  save(ctx: WriteContext, line: Line): Promise<void>
}

export function unfinishedLineStore<Line extends { text: string }>(
  kind: string,
  schema: z.ZodType<Line>,
): UnfinishedLineStore<Line> {
  // Signing out warns about everything stored under this prefix.
  const name = `phone-new-note:${kind}`
  const serialize = (line: Line) => (line.text.trim() === '' ? null : JSON.stringify(line))
  return {
    name,
    serialize,
    async read(db) {
      return schema.safeParse(parsedJson(await readClientState(db, name))).data ?? null
    },
    async save({ tx }, line) {
      const text = serialize(line)
      if (text === null) await removeClientState(tx, name)
      else await writeClientState(tx, name, text)
    },
  }
}

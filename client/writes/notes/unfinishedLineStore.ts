import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'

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
  /** The library fact that the line is stored in. */
  name: string
  /** What is stored there. Null for an empty line. */
  serialize(line: Line): string | null
  parse(text: string | null): Line | null
}

export function unfinishedLineStore<Line extends { text: string }>(
  kind: string,
  schema: z.ZodType<Line>,
): UnfinishedLineStore<Line> {
  return {
    // Signing out warns about everything stored under this prefix.
    name: `phone-new-note:${kind}`,
    serialize: (line) => (line.text.trim() === '' ? null : JSON.stringify(line)),
    parse: (text) => schema.safeParse(parsedJson(text)).data ?? null,
  }
}

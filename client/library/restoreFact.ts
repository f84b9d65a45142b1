import { mergeTypedLine } from '@fendles/core/text-merge/mergeTyped'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readLibraryFact, writeLibraryFact } from '../database/libraryFactTable'
import { restoreDraftTyping } from '../note-text/restoreDraft'
import type { TypedEntry } from '../writes/backUpTyping'
import { isExpectedFiles, restoreExpectedFiles } from '../writes/files/expectFiles'
import { UNFINISHED_NOTE_NAME } from '../writes/notes/unfinishedNote'
import type { WriteContext } from '../writes/runWrite'

type Restored = {
  typed: TypedEntry
  onTasksFailed(error: unknown): void
}

const lineSchema = z.looseObject({ text: z.string() })
const lineOf = (text: string | null) => lineSchema.safeParse(parsedJson(text)).data

/**
 * Restores typed text that isn't stored as a library fact yet. If the fact has changed since, a line of text gets the
 * words of both. Other facts stay as they are, because what was typed later is newer.
 */
export async function restoreFact(
  ctx: WriteContext,
  name: string,
  { typed, onTasksFailed }: Restored,
): Promise<void> {
  if (name === UNFINISHED_NOTE_NAME) return restoreDraftTyping(ctx, typed, onTasksFailed)
  const { text, isBasedOn } = typed
  // Files of pasted text, which are backed up in the same way.
  if (isExpectedFiles(name)) return restoreExpectedFiles(ctx, text)
  const stored = await readLibraryFact(ctx.tx, name)
  if (stored === null || isBasedOn(stored)) {
    return writeLibraryFact(ctx.tx, name, text)
  }
  const [line, typedLine] = [lineOf(stored), lineOf(text)]
  if (!line || !typedLine) return
  const joined = { ...line, text: mergeTypedLine(line.text, typedLine.text) }
  await writeLibraryFact(ctx.tx, name, JSON.stringify(joined))
}

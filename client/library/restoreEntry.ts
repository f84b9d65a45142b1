import { mergeTypedLine } from '@fendles/core/text-merge/mergeTyped'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readClientState, removeClientState, writeClientState } from '../database/clientState'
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
 * Restores typed text that isn't in `client_state` yet. If the entry has changed since, a line of text gets the words of
 * both. Other entries stay as they are, because what was typed later is newer.
 */
export async function restoreEntry(
  ctx: WriteContext,
  name: string,
  { typed, onTasksFailed }: Restored,
): Promise<void> {
  if (name === UNFINISHED_NOTE_NAME) return restoreDraftTyping(ctx, typed, onTasksFailed)
  const { text, isBasedOn } = typed
  if (isExpectedFiles(name)) return restoreExpectedFiles(ctx, text)
  const stored = await readClientState(ctx.tx, name)
  if (stored === null || isBasedOn(stored)) {
    return text === null ? removeClientState(ctx.tx, name) : writeClientState(ctx.tx, name, text)
  }
  const [line, typedLine] = [lineOf(stored), lineOf(text)]
  if (!line || !typedLine) return
  const joined = { ...line, text: mergeTypedLine(line.text, typedLine.text) }
  await writeClientState(ctx.tx, name, JSON.stringify(joined))
}

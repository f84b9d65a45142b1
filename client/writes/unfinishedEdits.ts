import { fendleIdSchema, noteIdSchema, thingIdSchema } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import {
  readClientStatesWithPrefix,
  removeClientState,
  writeClientState,
} from '../database/clientState'
import type { LibraryReader } from '../database/port'
import { saveWithBackup } from './backUpTyping'
import { addTaskLine, addTaskToNote } from './checklists/taskInNote'
import { renameFendle, setFendleDescription } from './fendles/editFendle'
import { ChangedSinceError } from './notes/notePageRuleError'
import type { WriteContext } from './runWrite'
import { renameTask } from './tasks/taskFields'
import type { WritableLibrary } from './writableLibrary'

// While a person types in a short field, such as a task's name, the device keeps a copy of the text. The field saves
// its text when they leave it. If the app is killed before that, the copy is saved when the library opens again.

const text = z.string()
/** The field's text before the edit. Earlier versions of the app didn't record it. */
const over = text.optional()
const unfinishedEditSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('task name'), id: thingIdSchema, text, over }),
  z.object({ kind: z.literal('new subtask'), id: thingIdSchema, text }),
  z.object({ kind: z.literal('new note task'), id: noteIdSchema, text }),
  z.object({ kind: z.literal('fendle name'), id: fendleIdSchema, text, over }),
  z.object({ kind: z.literal('fendle description'), id: fendleIdSchema, text, over }),
])

export type UnfinishedEdit = z.infer<typeof unfinishedEditSchema>

export type EditedField = Pick<UnfinishedEdit, 'kind' | 'id'>

const PREFIX = 'unfinished-edit:'
const keyOf = ({ kind, id }: EditedField) => `${PREFIX}${kind}:${id}`

export async function storeUnfinishedEdit(
  library: WritableLibrary,
  edit: UnfinishedEdit,
): Promise<void> {
  const [name, text] = [keyOf(edit), JSON.stringify(edit)]
  await saveWithBackup(library, { name, text }, () =>
    library.write(({ tx }: WriteContext) => writeClientState(tx, name, text)),
  )
}

export async function removeUnfinishedEdit(
  { tx }: WriteContext,
  field: EditedField,
): Promise<void> {
  await removeClientState(tx, keyOf(field))
}

export async function readUnfinishedEdits(db: LibraryReader): Promise<UnfinishedEdit[]> {
  const stored = await readClientStatesWithPrefix(db, PREFIX)
  return [...stored.values()].flatMap(
    (value) => unfinishedEditSchema.safeParse(parsedJson(value)).data ?? [],
  )
}

/** Saves the text as if the person had left the field. Does nothing if they have typed something else since. */
export async function finishEdit(ctx: WriteContext, edit: UnfinishedEdit): Promise<void> {
  const unfinished = await readUnfinishedEdits(ctx.tx)
  if (!unfinished.some((other) => keyOf(other) === keyOf(edit) && other.text === edit.text)) return
  await refuseIfChangedSince(ctx, edit)
  await saveEdit(ctx, edit)
  await removeUnfinishedEdit(ctx, edit)
}

const STORED_TEXT_SQL: Partial<Record<UnfinishedEdit['kind'], Sql>> = {
  'task name': Sql`SELECT name AS text FROM entities WHERE id = ?`,
  'fendle name': Sql`SELECT name AS text FROM categories WHERE id = ?`,
  'fendle description': Sql`SELECT ifnull(description, '') AS text FROM categories WHERE id = ?`,
}

/** Newer text, for instance from another device, takes precedence over unfinished text. */
async function refuseIfChangedSince({ tx }: WriteContext, edit: UnfinishedEdit): Promise<void> {
  const sql = STORED_TEXT_SQL[edit.kind]
  if (!sql || !('over' in edit) || edit.over === undefined) return
  const stored = await tx.get<{ text: string }>(sql, [edit.id])
  const isNewer = stored !== null && ![edit.over, edit.text.trim()].includes(stored.text)
  if (isNewer) throw new ChangedSinceError()
}

async function saveEdit(ctx: WriteContext, edit: UnfinishedEdit): Promise<unknown> {
  switch (edit.kind) {
    case 'task name':
      return renameTask(ctx, edit.id, edit.text)
    case 'new subtask':
      return addTaskLine(ctx, { taskId: edit.id, name: edit.text })
    case 'new note task':
      return addTaskToNote(ctx, { noteId: edit.id, name: edit.text })
    case 'fendle name':
      return renameFendle(ctx, { fendleId: edit.id, name: edit.text })
    case 'fendle description':
      return setFendleDescription(ctx, { fendleId: edit.id, description: edit.text.trim() || null })
  }
}

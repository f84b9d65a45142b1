import { fendleIdSchema, noteIdSchema, thingIdSchema } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import {
  readDeviceStatesWithPrefix,
  removeClientState,
  writeClientState,
} from '../database/clientState'
import type { LibraryReader } from '../database/port'
import { addTaskLine, addTaskToNote } from './checklists/taskInNote'
import { renameFendle, setFendleDescription } from './fendles/editFendle'
import type { WriteContext } from './runWrite'
import { renameTask } from './tasks/taskFields'

// What stands in a short field that the person hasn't left yet. Leaving it saves the words, so they lie
// here only in case that the app ends before: then they are saved when the library opens again.

const text = z.string()
const unfinishedEditSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('task name'), id: thingIdSchema, text }),
  z.object({ kind: z.literal('new subtask'), id: thingIdSchema, text }),
  z.object({ kind: z.literal('new note task'), id: noteIdSchema, text }),
  z.object({ kind: z.literal('fendle name'), id: fendleIdSchema, text }),
  z.object({ kind: z.literal('fendle description'), id: fendleIdSchema, text }),
])

/** `id`: of what the words belong to. */
export type UnfinishedEdit = z.infer<typeof unfinishedEditSchema>

/** A field, whatever stands in it. */
export type EditedField = Pick<UnfinishedEdit, 'kind' | 'id'>

const PREFIX = 'unfinished-edit:'
const nameOf = ({ kind, id }: EditedField) => `${PREFIX}${kind}:${id}`

export async function keepEdit({ tx }: WriteContext, edit: UnfinishedEdit): Promise<void> {
  await writeClientState(tx, nameOf(edit), JSON.stringify(edit))
}

export async function forgetEdit({ tx }: WriteContext, field: EditedField): Promise<void> {
  await removeClientState(tx, nameOf(field))
}

/** Those of a run of the app that ended while somebody typed. */
export async function readUnfinishedEdits(db: LibraryReader): Promise<UnfinishedEdit[]> {
  const stored = await readDeviceStatesWithPrefix(db, PREFIX)
  return [...stored.values()].flatMap(
    (value) => unfinishedEditSchema.safeParse(parsedJson(value)).data ?? [],
  )
}

/** Saves the words as leaving their field does. */
export async function finishEdit(ctx: WriteContext, edit: UnfinishedEdit): Promise<void> {
  await saveEdit(ctx, edit)
  await forgetEdit(ctx, edit)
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

import { eventTimesSchema } from '@fendles/core/events/eventTimes'
import { fendleIdSchema, noteIdSchema, thingIdSchema } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readLibraryFactsWithPrefix, writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryDatabase, LibraryReader } from '../database/port'
import {
  backUpTyping,
  isEntryOfPage,
  isSaved,
  saveAndDeleteBackup,
  saveWithBackup,
} from './backUpTyping'
import { addTaskLine, addTaskToNote } from './checklists/subtaskLines'
import { addTask } from './checklists/typedTask'
import { createEvent } from './events/createEvent'
import { renameFendle, setFendleDescription } from './fendles/editFendle'
import { ChangedSinceError } from './notes/notePageRuleError'
import type { Write, WriteContext } from './runWrite'
import { renameTask } from './tasks/taskFields'
import type { WritableLibrary } from './writableLibrary'

// While a person types in a short field, such as a task's name, the device keeps a copy of the text. The field saves
// its text when they leave it. If the app is killed before that, the copy is saved when the library opens again.

const text = z.string()
/** The field's text before the edit. Earlier versions of the app didn't record it. */
const over = text.optional()
/** What the person adds gets an id, so that several can wait to be saved. */
const lineId = text
const addedTaskSchema = z.object({
  day: z.object({ dueOn: text.nullable(), dueTime: text.nullable(), dueZone: text.nullable() }),
  recurrence: text.nullable(),
  zone: text,
  fendles: z.array(fendleIdSchema),
})
const addedEventSchema = z.object({
  times: eventTimesSchema,
  placeId: thingIdSchema.nullable(),
  fendleId: fendleIdSchema.nullable().optional(),
  calendarId: text.optional(),
})
const unfinishedEditSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('task name'), id: thingIdSchema, text, over }),
  z.object({ kind: z.literal('added subtask'), id: thingIdSchema, lineId, text }),
  z.object({ kind: z.literal('added note task'), id: noteIdSchema, lineId, text }),
  z.object({ kind: z.literal('added task'), lineId, text, task: addedTaskSchema }),
  z.object({ kind: z.literal('added event'), lineId, text, event: addedEventSchema }),
  z.object({ kind: z.literal('fendle name'), id: fendleIdSchema, text, over }),
  z.object({ kind: z.literal('fendle description'), id: fendleIdSchema, text, over }),
  // Only stored by earlier versions of the app.
  z.object({ kind: z.literal('new subtask'), id: thingIdSchema, text }),
  z.object({ kind: z.literal('new note task'), id: noteIdSchema, text }),
])

export type UnfinishedEdit = z.infer<typeof unfinishedEditSchema>
type EditOf<Kind extends UnfinishedEdit['kind']> = Extract<UnfinishedEdit, { kind: Kind }>
export type AddedSubtask = EditOf<'added subtask'>
export type AddedNoteTask = EditOf<'added note task'>
export type AddedTask = EditOf<'added task'>
export type AddedEvent = EditOf<'added event'>

const PREFIX = 'unfinished-edit:'
const nameOf = (edit: UnfinishedEdit) =>
  `${PREFIX}${edit.kind}:${'lineId' in edit ? edit.lineId : edit.id}`
const entryOf = (edit: UnfinishedEdit) => ({ name: nameOf(edit), text: JSON.stringify(edit) })

/** Call this on each change. `storeUnfinishedEdit` can follow later. */
export function backUpEdit(library: WritableLibrary, edit: UnfinishedEdit): void {
  backUpTyping(library, entryOf(edit))
}

/** The names of edits that `saveAdded` saves. It also deletes their copies, so their fields no longer change those. */
const namesOfAdded = new Set<string>()

export async function storeUnfinishedEdit(
  library: WritableLibrary,
  edit: UnfinishedEdit,
): Promise<void> {
  if (!namesOfAdded.has(nameOf(edit))) await storeCopy(library, edit)
}

async function storeCopy(library: WritableLibrary, edit: UnfinishedEdit): Promise<void> {
  const entry = entryOf(edit)
  if (isSaved(library, entry)) return
  await saveWithBackup(library, entry, () =>
    library.write(({ tx }: WriteContext) => writeLibraryFact(tx, entry.name, entry.text)),
  )
}

/** Deletes the copy, because the field's text was saved in another way or deleted. */
export async function forgetUnfinishedEdit(
  library: WritableLibrary,
  edit: UnfinishedEdit,
): Promise<void> {
  const entry = { name: nameOf(edit), text: null }
  if (namesOfAdded.has(entry.name)) return
  // The write before this one saves a new name. Until then, its backup must stay, in case the page closes.
  const forget = 'lineId' in edit ? saveWithBackup : saveAndDeleteBackup
  await forget(library, entry, () => library.write(removeUnfinishedEdit, edit))
}

async function removeUnfinishedEdit({ tx }: WriteContext, edit: UnfinishedEdit): Promise<void> {
  await writeLibraryFact(tx, nameOf(edit), null)
}

/**
 * Saves what the person has added, such as a task. If the app closes in the meantime, it is saved at the next start, and
 * never twice.
 */
export async function saveAdded<Result>(
  library: WritableLibrary,
  edit: UnfinishedEdit,
  save: Write<[], Result>,
): Promise<Result> {
  const name = nameOf(edit)
  namesOfAdded.add(name)
  try {
    // Deletes the backup, which the next write couldn't do in the same moment.
    await storeCopy(library, edit)
    return await library.write(async (ctx: WriteContext) => {
      const result = await save(ctx)
      await removeUnfinishedEdit(ctx, edit)
      return result
    })
  } catch (error) {
    namesOfAdded.delete(name)
    throw error
  }
}

/** The edits that an earlier page couldn't finish. */
export async function readInterruptedEdits(db: LibraryDatabase): Promise<UnfinishedEdit[]> {
  const edits = await readUnfinishedEdits(db)
  return edits.filter((edit) => !isEntryOfPage(db, nameOf(edit)))
}

/** Renames come first, then what was added, from oldest to newest, because ids sort by time. */
export async function readUnfinishedEdits(db: LibraryReader): Promise<UnfinishedEdit[]> {
  const stored = await readLibraryFactsWithPrefix(db, PREFIX)
  const idOf = (edit: UnfinishedEdit) => ('lineId' in edit ? edit.lineId : '')
  return [...stored.values()]
    .flatMap((value) => unfinishedEditSchema.safeParse(parsedJson(value)).data ?? [])
    .sort((a, b) => compareTexts(idOf(a), idOf(b)))
}

/** Saves the text as if the person had left the field. Does nothing if they have typed something else since. */
export async function finishEdit(ctx: WriteContext, edit: UnfinishedEdit): Promise<void> {
  const unfinished = await readUnfinishedEdits(ctx.tx)
  if (!unfinished.some((other) => nameOf(other) === nameOf(edit) && other.text === edit.text))
    return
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
    case 'added subtask':
    case 'new subtask':
      return addTaskLine(ctx, { taskId: edit.id, name: edit.text })
    case 'added note task':
    case 'new note task':
      return addTaskToNote(ctx, { noteId: edit.id, name: edit.text })
    case 'added task':
      return addTask(ctx, { ...edit.task, name: edit.text })
    case 'added event':
      return createEvent(ctx, { ...edit.event, name: edit.text })
    case 'fendle name':
      return renameFendle(ctx, { fendleId: edit.id, name: edit.text })
    case 'fendle description':
      return setFendleDescription(ctx, { fendleId: edit.id, description: edit.text.trim() || null })
  }
}

import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { isReservedClientId, SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { NO_ANCHOR } from '@fendles/core/tasks/blockAnchor'
import { markShowing, mayContainCheckbox } from '@fendles/core/tasks/checklists/boxLine'
import {
  CHECKLIST_NAME_FALLBACK,
  checklistNameFromTitle,
} from '@fendles/core/tasks/checklists/checklists'
import { type LineTask, lineTaskOf } from '@fendles/core/tasks/checklists/hand-over/lineTask'
import type {
  EditScope,
  LineSpot,
  LineTaskChange,
  LineTaskRemoval,
  NewLineTask,
} from '@fendles/core/tasks/checklists/hand-over/lineTaskPlan'
import { planLineTasks } from '@fendles/core/tasks/checklists/hand-over/planLineTasks'
import {
  type CharId,
  type LineChars,
  lineCharsOf,
  parseCharKey,
} from '@fendles/core/tasks/checklists/lineChars'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import { groupBy } from '@fendles/core/values/groupBy'
import { finishListsOf, reopenListOf } from '../operations/listStates'
import { type TaskContext, updateNextTask } from '../operations/repeatTasks'
import { wentWithLine } from '../operations/settleTaskLine'
import { deleteThing, restoreThing } from '../operations/thingDeletion'
import { thingOf } from '../operations/thingOf'
import { zoneOfPerson } from '../people/personSettings'
import { type AccountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import { note_documents, removed_lines, share_captures } from '../storage/serverTables'
import { type Note, refreshNote, writeNote } from './changeNoteText'
import { cacheDocument, openDocument } from './openDocuments'

/** How long updating the tasks of a long list may block other requests. The next call continues. */
const SLICE_MS = 10
/** Notes with more checkboxes are skipped. They are pasted files, and even comparing their lines takes too long. */
const MAX_BOXES = 3000
/**
 * Longer notes are skipped too. If every line is indented more than the one above, even a few checkboxes take too long
 * to read.
 */
const MAX_NOTE_LENGTH = 200_000
const BOX = /\[[ xX]\]|[☐☑]/g

/**
 * Each device already updates the tasks for what was typed on it. If several people type at once, a task and its line
 * can still differ, so the server compares the whole note. Returns false if time ran out. The next call then continues.
 */
export function updateChecklistTasks(
  rows: AccountRows,
  noteId: NoteId,
  { now, maxMs = SLICE_MS }: { now: string; maxMs?: number },
): boolean {
  const note = refreshNote(rows, noteId, now)
  const stored = rows.find(note_documents, noteId)
  if (!note || !stored || note.deleted_at !== null || isTooLong(note.content)) return true
  const tasks = readLineTasks(rows, noteId)
  if (!mayContainCheckbox(note.content) && !tasks.some(({ lineChar }) => lineChar !== null))
    return true

  const document = openDocument(stored.state)
  const body = document.getText('body')
  const edit = editOfWholeText(lineCharsOf(body), { isShareSheet: hasShareCapture(rows, noteId) })
  const { title } = note
  const nameBefore = stored.list_name ?? CHECKLIST_NAME_FALLBACK
  const plan = planLineTasks({ noteId, title, body, tasks, before: null, nameBefore, edit })
  cacheDocument(document, stored.state)

  const zone = () => zoneOfPerson(rows.db, rows.account)
  const context = { rows, now, madeAt: now, zone }
  // A checklist has one task for the whole list and one for each line. The list's task is deleted first and created
  // last, because the steps can stop early, and the next call plans the rest:
  // - If only the lines' tasks were deleted, the next call would keep the list's task as an ordinary task.
  // - If only the list's task was created, the next call might skip lines that have no task yet.
  const steps = [
    ...plan.removals.toReversed().map((removal) => () => removeTask(context, removal)),
    ...plan.makes.toReversed().map((task) => () => makeTask(context, noteId, task)),
    ...plan.changes.map((change) => () => changeTask(context, noteId, change)),
    () => writeTicks(context, note, plan.boxes),
  ]
  const end = performance.now() + maxMs
  for (const [index, step] of steps.entries()) {
    step()
    if (performance.now() > end && index < steps.length - 1) return false
  }
  const name = checklistNameFromTitle(title, note.content)
  if (name !== stored.list_name) rows.update(note_documents, noteId, { list_name: name })
  return true
}

function isTooLong(content: string): boolean {
  if (content.length > MAX_NOTE_LENGTH) return true
  return content.matchAll(BOX).drop(MAX_BOXES).next().done === false
}

function readLineTasks(rows: AccountRows, noteId: NoteId): LineTask[] {
  const links = rows.where(thingLinks, Sql`"item_id" = ?`, noteId)
  const ids = JSON.stringify(links.map(({ entity_id }) => entity_id))
  const tasks = rows.where(things, Sql`"kind" = 'task' AND "id" ${IS_ONE_OF_SQL}`, ids)
  const byId = new Map(tasks.map((task) => [task.id, task]))
  const children = groupBy(
    rows.where(things, Sql`"parent_entity_id" ${IS_ONE_OF_SQL} AND "deleted_at" IS NULL`, ids),
    ({ parent_entity_id }) => parent_entity_id,
  )
  return links
    .flatMap((link) => {
      const task = byId.get(link.entity_id)
      return task ? [{ task, link }] : []
    })
    .sort((a, b) => (a.task.created_at + a.task.id < b.task.created_at + b.task.id ? -1 : 1))
    .map(({ task, link }) =>
      lineTaskOf({
        task,
        link,
        liveChildren: children.get(task.id)?.length ?? 0,
        wentWithLine: wentWithLine(rows, task),
      }),
    )
}

/** True for notes saved through the share sheet. No device has created tasks for their text. */
const hasShareCapture = (rows: AccountRows, noteId: NoteId) =>
  rows.find(share_captures, noteId) !== undefined

function editOfWholeText(chars: LineChars, { isShareSheet }: { isShareSheet: boolean }): EditScope {
  return {
    hasChanged: () => true,
    // Imported lines don't count as new: they get no tasks until somebody changes their list.
    isNew: ({ key, line }) => {
      const id = parseCharKey(key)
      if (isShareSheet && id?.client === SERVER_CLIENT_IDS.seed) return true
      // Somebody may also have typed something after an empty checkbox that the note had from the start.
      return isTyped(id) || isTyped(chars.idAt(line.wordsStart))
    },
    /** Whether a person ticked the box. A mark that was written together with the rest of the box doesn't count. */
    isToggled: ({ line: { boxAt } }) => {
      const [mark, next] = [chars.idAt(boxAt), chars.idAt(boxAt + 1)]
      if (!mark || isReservedClientId(mark.client)) return false
      return mark.client !== next?.client || mark.clock + 1 !== next.clock
    },
    isRemoved: () => true,
  }
}

function isTyped(id: CharId | null): boolean {
  if (!id) return false
  return id.client === SERVER_CLIENT_IDS['old-build'] || !isReservedClientId(id.client)
}

function makeTask(context: TaskContext, noteId: NoteId, task: NewLineTask): void {
  const { rows, now } = context
  const { id, parentId, name, state, sortKey, spot } = task
  rows.save(things, {
    id,
    name,
    kind: 'task',
    normalized_name: uniqueIdentityKey(),
    created_by: 'user',
    name_status: 'corrected',
    state,
    state_at: state === 'done' ? now : null,
    origin: 'person',
    parent_entity_id: parentId,
    sort_key: sortKey,
    created_at: now,
    updated_at: now,
    deleted_at: null,
  })
  linkTask(context, noteId, id, spot)
  if (state === 'open') reopenListOf(context, thingOf(rows, id))
}

function changeTask(context: TaskContext, noteId: NoteId, change: LineTaskChange): void {
  const { rows, now } = context
  const { id } = change.task
  const { state } = change
  const before = rows.find(things, id)
  if (change.isBack) restoreThing(context, id)
  rows.update(things, id, {
    name: change.name,
    parent_entity_id: change.parentId,
    sort_key: change.sortKey,
    state,
    state_at: state && (state === 'done' ? now : null),
    updated_at: now,
  })
  if (change.spot) linkTask(context, noteId, id, change.spot)
  if (!before || !(state || change.isBack)) return
  updateNextTask(context, before)
  if ((state ?? before.state) === 'done') finishListsOf(context, [id])
  else reopenListOf(context, before)
}

function linkTask(
  { rows, now }: TaskContext,
  noteId: NoteId,
  taskId: ThingId,
  spot: LineSpot,
): void {
  const { anchor, lineChar } = spot
  rows.save(thingLinks, {
    id: pairId(noteId, taskId),
    item_id: noteId,
    entity_id: taskId,
    created_by: 'user',
    ...columnsOf(thingLinks, { ...(anchor ?? NO_ANCHOR), lineChar }),
    created_at: now,
    updated_at: now,
    deleted_at: null,
  })
}

/** `heir` is another task for the same line, which takes over this task's values. */
function removeTask(context: TaskContext, { task, heir }: LineTaskRemoval): void {
  const { rows, now } = context
  if (heir) {
    const { name, dueOn, dueTime, dueZone, suggestAfter, remind, recurrence } = heir.gets
    rows.update(things, heir.id, {
      name: name ?? undefined,
      due_on: dueOn ?? undefined,
      due_time: dueTime ?? undefined,
      due_zone: dueZone ?? undefined,
      suggest_after: suggestAfter ?? undefined,
      remind: remind ?? undefined,
      recurrence: recurrence ?? undefined,
      updated_at: now,
    })
    rows.updateWhere(
      things,
      { parent_entity_id: heir.id, updated_at: now },
      Sql`"parent_entity_id" = ?`,
      task.id,
    )
    // The line now belongs to `heir`. If the line is deleted and restored, this task must not return with it.
    rows.updateWhere(thingLinks, { line_char: null }, Sql`"entity_id" = ?`, task.id)
  } else {
    rows.save(removed_lines, { id: task.id, deleted_at: now })
  }
  deleteThing(context, task.id)
}

function writeTicks(
  { rows, now }: TaskContext,
  note: Note,
  boxes: readonly { boxAt: number; ticked: boolean }[],
): void {
  const edits = boxes.map(({ boxAt, ticked }) => ({
    from: boxAt,
    to: boxAt + 1,
    insert: markShowing(note.content.charAt(boxAt), ticked),
  }))
  if (edits.length > 0) writeNote({ rows, now }, note, { body: edits, row: { updated_at: now } })
}

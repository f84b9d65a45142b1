import { isReservedClientId, SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import type { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { things } from '@fendles/core/schema/things'
import { couldHoldBox, setChecklistBox } from '@fendles/core/tasks/checklists/boxLine'
import { type LineTask, lineTaskOf } from '@fendles/core/tasks/checklists/hand-over/lineTask'
import type {
  LinePlace,
  LineTaskChange,
  LineTaskRemoval,
  NewLineTask,
  Share,
} from '@fendles/core/tasks/checklists/hand-over/lineTaskPlan'
import { planLineTasks } from '@fendles/core/tasks/checklists/hand-over/planLineTasks'
import { type LineChars, lineCharsOf, parseCharKey } from '@fendles/core/tasks/checklists/lineChars'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import { wentWithLine } from '../operations/linePlace'
import { deleteThing } from '../operations/thingDeletion'
import type { AccountRows } from '../storage/accountRows'
import { note_documents, removed_lines } from '../storage/serverTables'
import { currentNote, readDocument, writeNote } from './noteWords'

type Place = { rows: AccountRows; now: string }

/**
 * Each device lets the tasks of a note's lines follow what was typed on it. What several of them
 * wrote at once can still leave a task and its line apart, so the server looks at the whole.
 */
export function followChecklists(rows: AccountRows, noteId: string, now: string): void {
  const note = currentNote(rows, noteId, now)
  const stored = rows.find(note_documents, noteId)
  if (!note || !stored || note.deleted_at !== null) return
  const tasks = readLineTasks(rows, noteId)
  if (!couldHoldBox(note.content) && !tasks.some(({ lineChar }) => lineChar !== null)) return

  const document = readDocument(stored.state)
  const body = document.getText('body')
  const share = wholeShare(lineCharsOf(body))
  const { title } = note
  const plan = planLineTasks({ noteId, title, body, tasks, before: null, share })
  document.destroy()

  const place = { rows, now }
  for (const task of plan.makes) makeTask(place, noteId, task)
  for (const change of plan.changes) changeTask(place, noteId, change)
  for (const removal of plan.removals) removeTask(place, removal)
  tickBoxes(place, note, plan.boxes)
}

function readLineTasks(rows: AccountRows, noteId: string): LineTask[] {
  return rows
    .where(thingLinks, '"item_id" = ?', noteId)
    .flatMap((link) => {
      const task = rows.find(things, link.entity_id)
      return task?.kind === 'task' ? [{ task, link }] : []
    })
    .sort((a, b) => (a.task.created_at + a.task.id < b.task.created_at + b.task.id ? -1 : 1))
    .map(({ task, link }) => {
      const children = rows.where(
        things,
        '"parent_entity_id" = ? AND "deleted_at" IS NULL',
        task.id,
      )
      return lineTaskOf({
        task,
        link,
        liveChildren: children.length,
        wentWithLine: wentWithLine(rows, task),
      })
    })
}

function wholeShare(chars: LineChars): Share {
  return {
    hasChanged: () => true,
    // The lines of imported texts have no tasks until somebody changes them.
    isNew: ({ key }) => {
      const client = parseCharKey(key)?.client
      if (client === undefined) return false
      return client === SERVER_CLIENT_IDS['old-build'] || !isReservedClientId(client)
    },
    /** A mark that a person put into the box; one that came with the line says nothing. */
    isTicked: ({ line: { boxAt } }) => {
      const [mark, next] = [chars.idAt(boxAt), chars.idAt(boxAt + 1)]
      if (!mark || isReservedClientId(mark.client)) return false
      return mark.client !== next?.client || mark.clock + 1 !== next.clock
    },
    isRemoved: () => true,
  }
}

function makeTask({ rows, now }: Place, noteId: string, task: NewLineTask): void {
  const { id, parentId, name, state, sortKey, place } = task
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
  linkTask({ rows, now }, noteId, id, place)
}

function changeTask(place: Place, noteId: string, change: LineTaskChange): void {
  const { rows, now } = place
  const { id } = change.task
  const { state } = change
  rows.update(things, id, {
    name: change.name,
    parent_entity_id: change.parentId,
    sort_key: change.sortKey,
    state,
    state_at: state && (state === 'done' ? now : null),
    deleted_at: change.isBack ? null : undefined,
    updated_at: now,
  })
  if (change.place) linkTask(place, noteId, id, change.place)
}

function linkTask({ rows, now }: Place, noteId: string, taskId: string, place: LinePlace): void {
  const { anchor, lineChar } = place
  rows.save(thingLinks, {
    id: pairId(noteId, taskId),
    item_id: noteId,
    entity_id: taskId,
    created_by: 'user',
    ...columnsOf(thingLinks, { ...anchor, lineChar }),
    created_at: now,
    updated_at: now,
    deleted_at: null,
  })
}

function removeTask({ rows, now }: Place, { task, heir }: LineTaskRemoval): void {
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
      '"parent_entity_id" = ?',
      task.id,
    )
  }
  deleteThing({ rows, now, madeAt: now }, task.id)
  rows.save(removed_lines, { id: task.id, deleted_at: now })
}

function tickBoxes(
  { rows, now }: Place,
  note: StoredRow<typeof notes>,
  boxes: readonly { boxAt: number; ticked: boolean }[],
): void {
  const edits = boxes.map(({ boxAt, ticked }) => ({
    from: boxAt,
    to: boxAt + 1,
    insert: setChecklistBox(note.content, boxAt, ticked).charAt(boxAt),
  }))
  if (edits.length > 0) writeNote({ rows, now }, note, { body: edits, row: { updated_at: now } })
}

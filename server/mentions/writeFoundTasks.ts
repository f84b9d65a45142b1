import { clockTime } from '@fendles/core/dates/dayMinutes'
import { readDatePhrases, withTimeOf } from '@fendles/core/dates/phrases/readDatePhrases'
import { sha256Hex } from '@fendles/core/ids/digests'
import { newId } from '@fendles/core/ids/recordId'
import { columnsOf } from '@fendles/core/schema/columnsOf'
import type { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import {
  anchorize,
  anchorOfLink,
  NO_ANCHOR,
  resolveBlockAnchor,
} from '@fendles/core/tasks/blockAnchor'
import { nameWithoutPhrase } from '@fendles/core/tasks/planDayChoice'
import type { CharRange } from '@fendles/core/tasks/sentenceAround'
import { checklistTaskName } from '@fendles/core/tasks/taskName'
import { commonPrefix, commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { wentWithLine } from '../operations/settleTaskLine'
import { deleteThing, restoreThing } from '../operations/thingDeletion'
import { clockOf } from '../people/personClock'
import type { AccountRows } from '../storage/accountRows'
import { removed_lines } from '../storage/serverTables'

type Context = { rows: AccountRows; now: string }
type Note = Pick<StoredRow<typeof notes>, 'id' | 'content' | 'client_updated_at'>
type TaskLink = { task: StoredRow<typeof things>; link: StoredRow<typeof thingLinks> }

/**
 * Creates, updates and deletes the tasks found in a note as its text changes. A task that the
 * person has edited keeps its date and isn't deleted, but its name follows the note until the
 * person renames or ticks the task. Tasks that the person has deleted don't come back unless their
 * words in the note change.
 */
export function writeFoundTasks(context: Context, note: Note, found: readonly CharRange[]): void {
  const { rows, now } = context
  const links = tasksOf(rows, note.id)
  for (const range of found) {
    const existing =
      links.find((one) => isTaskAt(one, note, range)) ??
      findTaskWithoutAnchor(context, note, links, range)
    if (existing) {
      if (mayUpdate(rows, existing)) updateTask(context, note, existing, range)
      continue
    }
    const reworded = findRewordedTask(context, note, links, range)
    if (reworded) {
      // Otherwise, the loop below would delete the task, because its old words are gone.
      links.splice(links.indexOf(reworded), 1)
      updateTask(context, note, reworded, range)
    } else makeTask(context, note, range)
  }
  for (const { task, link } of links) {
    const anchor = anchorOfLink(link)
    const isUntouched = task.origin === 'found' && task.parent_entity_id === null
    if (!anchor || !isUntouched || task.deleted_at !== null || link.deleted_at !== null) continue
    const resolved = resolveBlockAnchor(note.content, anchor)
    if (resolved.state !== 'drifted') {
      if (isWhole(note.content, resolved)) writeAnchor(context, note, link, resolved)
      continue
    }
    deleteThing({ ...context, madeAt: now }, task.id)
    // Remembers that the task was deleted with its line. If an undo or a paste brings the line back, the task is
    // restored.
    rows.save(removed_lines, { id: task.id, deleted_at: now })
  }
}

/** Leaves out checklist items, which are kept in step with the text separately and can number thousands. */
function tasksOf(rows: AccountRows, noteId: string): TaskLink[] {
  const links = rows.where(thingLinks, Sql`"item_id" = ? AND "line_char" IS NULL`, noteId)
  const linked = rows.findAll(
    things,
    links.map((link) => link.entity_id),
  )
  const tasks = new Map(linked.filter(({ kind }) => kind === 'task').map((one) => [one.id, one]))
  return links.flatMap((link) => {
    const task = tasks.get(link.entity_id)
    return task ? [{ task, link }] : []
  })
}

function isTaskAt({ link }: TaskLink, { content }: Note, { start, end }: CharRange): boolean {
  const anchor = anchorOfLink(link)
  if (!anchor) return isWhole(content, { start, end })
  const resolved = resolveBlockAnchor(content, anchor)
  return resolved.state !== 'drifted' && resolved.start < end && start < resolved.end
}

/** Finds a task by its name, because a task that was once the whole note has no anchor. */
function findTaskWithoutAnchor({ rows }: Context, note: Note, links: TaskLink[], range: CharRange) {
  const withoutAnchor = links.filter(({ link }) => link.anchor_text === null)
  if (withoutAnchor.length === 0) return
  const { name } = readTask(rows, note, range)
  return withoutAnchor.find(({ task }) => task.name === name)
}

/** Finds the task whose words were corrected in the note. */
function findRewordedTask({ rows }: Context, note: Note, links: TaskLink[], range: CharRange) {
  const words = note.content.slice(range.start, range.end)
  return links.find((one) => {
    const anchor = anchorOfLink(one.link)
    if (!anchor || !isSimilar(anchor.anchorText, words)) return false
    const isGone = resolveBlockAnchor(note.content, anchor).state === 'drifted'
    return isGone && one.task.deleted_at === null && mayUpdate(rows, one)
  })
}

/** Whether a single change, such as a corrected typo, left at least three quarters of the text as it was. */
function isSimilar(before: string, after: string): boolean {
  const start = commonPrefix(before, after)
  const end = commonSuffix(before, after, Math.min(before.length, after.length) - start)
  return start + end >= 0.75 * Math.max(before.length, after.length)
}

const isWhole = (text: string, { start, end }: CharRange) =>
  text.trim() === text.slice(start, end).trim()

function mayUpdate(rows: AccountRows, { task, link }: TaskLink): boolean {
  // The task was removed from this note without being deleted.
  if (link.deleted_at !== task.deleted_at) return false
  if (task.origin === 'found') return task.deleted_at === null || wentWithLine(rows, task)
  const isOpen = task.deleted_at === null && task.state === 'open'
  return isOpen && task.created_by === 'llm' && link.anchor_text !== null
}

function makeTask(context: Context, note: Note, range: CharRange): void {
  const { rows, now } = context
  const id = newId()
  rows.insert(things, {
    id,
    kind: 'task',
    normalized_name: uniqueIdentityKey(),
    created_by: 'llm',
    name_status: 'auto',
    origin: 'found',
    state: 'open',
    ...readTask(rows, note, range),
    created_at: now,
    updated_at: now,
  })
  rows.insert(thingLinks, {
    id: pairId(note.id, id),
    item_id: note.id,
    entity_id: id,
    created_by: 'llm',
    ...anchorColumns(note, range),
    found_in: 'note',
    created_at: now,
    updated_at: now,
  })
}

function updateTask(context: Context, note: Note, existing: TaskLink, range: CharRange): void {
  const { rows, now } = context
  const { task, link } = existing
  if (task.deleted_at !== null) restoreThing({ ...context, madeAt: now }, task.id)
  const words = note.content.slice(range.start, range.end)
  if (link.anchor_text === words) return
  const isSame =
    link.anchor_text === null &&
    (link.anchor_hash === sha256Hex(words) || isSameTask(rows, note, task, range))
  if (!isSame) {
    const { name, ...dates } = readTask(rows, note, range)
    rows.update(things, task.id, {
      ...(task.name_status === 'auto' && { name }),
      ...(task.origin === 'found' && dates),
      updated_at: now,
    })
  }
  if (!isSame || !isWhole(note.content, range)) writeAnchor(context, note, link, range)
}

/**
 * Whether the text in `range` still gives the task's name and due date. "Tomorrow" counts
 * from the task's last change.
 */
function isSameTask(rows: AccountRows, note: Note, task: TaskLink['task'], range: CharRange) {
  const then = readTask(rows, { ...note, client_updated_at: task.updated_at }, range)
  const { name, due_on, due_time, due_zone } = task
  const isSameDay = due_on === then.due_on && due_time === then.due_time
  return name === then.name && isSameDay && due_zone === then.due_zone
}

function writeAnchor({ rows, now }: Context, note: Note, link: TaskLink['link'], range: CharRange) {
  rows.update(thingLinks, link.id, { ...anchorColumns(note, range), updated_at: now })
}

/**
 * If a task is the whole note, stores only the hash, so that `updateTask` can tell if the words
 * have changed. With a complete anchor, the app's lists would show the task instead of the note.
 */
function anchorColumns({ content }: Note, range: CharRange) {
  const anchor = anchorize(content, range.start, range.end)
  const { anchorHash } = anchor
  return columnsOf(thingLinks, isWhole(content, range) ? { ...NO_ANCHOR, anchorHash } : anchor)
}

function readTask(rows: AccountRows, note: Note, { start, end }: CharRange) {
  const text = note.content.slice(start, end)
  // "Tomorrow" is the day after it was written.
  const now = new Date(note.client_updated_at)
  const phrases = readDatePhrases(text, { ...clockOf(rows), now, isPlan: true })
  const day = phrases.find(({ hasDay }) => hasDay)
  const name = day ? nameWithoutPhrase(text, day) : checklistTaskName(text)
  const due = day && withTimeOf(day, phrases).from
  const minute = due?.minute ?? null
  return {
    name: startWithCapital(name ?? text),
    due_on: due?.day ?? null,
    due_time: minute === null ? null : clockTime(minute),
    due_zone: due?.zone ?? null,
  }
}

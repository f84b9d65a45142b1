import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import { anchorize, readAnchor, resolveBlockAnchor } from '@fendles/core/tasks/blockAnchor'
import type { NoteDateTask } from '@fendles/core/tasks/planDayChoice'
import { type CharRange, markersBefore } from '@fendles/core/tasks/sentenceAround'
import { readOnce } from '../../reads/makeRead'
import { noteTaskDatesRead } from '../../reads/tasks/taskReads'
import { liveNoteText } from '../note-document/liveNoteText'
import type { WriteContext } from '../runWrite'
import { deleteTask } from '../tasks/deleteTask'
import { findLiveTask } from '../tasks/liveTask'
import { TaskRuleError } from '../tasks/taskRuleError'
import { writeLink } from '../things/thingLinks'
import { insertTask } from './insertTask'
import { taskNameFromText } from './typedTask'

type SelectionTasks = { created: ThingId[]; existing: ThingId[] }

export async function makeSelectionTasks(
  ctx: WriteContext,
  { noteId, body, from, to }: Selection,
): Promise<SelectionTasks> {
  const all = await readOnce(ctx.tx, noteTaskDatesRead(noteId))
  const tasks: SelectionTasks = { created: [], existing: [] }
  const lines = wordsOfLines(body, { start: from, end: to })
  if (lines.length === 0) throw new TaskRuleError('Select the words for the task first.')
  for (const words of lines) {
    const existing = all.find((task) => isTaskOfText(task, words, body))
    if (existing) tasks.existing.push(existing.id)
    else {
      const selection = { noteId, body, from: words.start, to: words.end }
      tasks.created.push(await makeSelectionTask(ctx, selection))
    }
  }
  return tasks
}

export async function undoSelectionTasks(
  ctx: WriteContext,
  taskIds: readonly ThingId[],
): Promise<void> {
  for (const id of taskIds) if (await findLiveTask(ctx.tx, id)) await deleteTask(ctx, id)
}

/** A divider, a fence around code, or the line below the header of a table. */
const ONLY_MARKERS = /^[\s>|:*_=-]*$|^[\s>]*(?:```|~~~)/

function wordsOfLines(text: string, { start, end }: CharRange): CharRange[] {
  const ranges: CharRange[] = []
  let at = text.lastIndexOf('\n', start - 1) + 1
  for (const line of text.slice(at, end).split('\n')) {
    const from = Math.max(start, at + markersBefore(line))
    const words = text.slice(from, at + line.length)
    const first = from + words.search(/\S/)
    if (words.trim() !== '' && !ONLY_MARKERS.test(line))
      ranges.push({ start: first, end: first + words.trim().length })
    at += line.length + 1
  }
  return ranges
}

function isTaskOfText(task: NoteDateTask, { start, end }: CharRange, text: string): boolean {
  const anchor = readAnchor(task)
  if (!anchor) return false
  const range = resolveBlockAnchor(text, anchor)
  const overlaps = range.state !== 'drifted' && range.start < end && start < range.end
  return overlaps && taskNameFromText(range.text) === taskNameFromText(text.slice(start, end))
}

type Selection = { noteId: NoteId; body: string; from: number; to: number }

export async function makeSelectionTask(
  ctx: WriteContext,
  { noteId, body, from, to }: Selection,
): Promise<ThingId> {
  const content = await liveNoteText(ctx.tx, noteId)
  if (content === null) throw new TaskRuleError('This note is no longer available.')
  if (content !== body) throw new TaskRuleError('Those words changed. Select them again.')
  if (from < 0 || from >= to || to > body.length) {
    throw new TaskRuleError('Select the words for the task first.')
  }
  const anchor = anchorize(body, from, to)
  const taskId = await insertTask(ctx, { name: taskNameFromText(anchor.anchorText) })
  await writeLink(ctx, { noteId, thingId: taskId, anchor })
  return taskId
}

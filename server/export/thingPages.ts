import { basename } from 'node:path'
import { instantToWall } from '@fendles/core/dates/zones'
import { eventFirstDay, eventLastDay } from '@fendles/core/events/eventDays'
import { repeatWording } from '@fendles/core/events/repeats/repeatWording'
import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import {
  type Block,
  type Inline,
  type LinkNode,
  type ListItem,
  mdEqual,
} from '@fendles/core/note-text/document'
import { byChecklistOrder } from '@fendles/core/tasks/checklists/checklistLines'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { groupBy } from '@fendles/core/values/groupBy'
import { isRecord } from '@fendles/core/values/recordOf'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { nextTurn } from '../jobs/nextTurn'
import type { ArchivePaths } from './archivePaths'
import { keepsClockTime, type LibraryThing } from './libraryThings'
import { EMPTY_LINE, heading, joined, linkToNote, list, plain } from './markdownBlocks'
import type { PlacedNotes } from './placedNotes'

export type ExportContext = {
  notes: PlacedNotes
  archivePaths: ArchivePaths
  zone: string
}

/** Facts that are already part of the line "When". */
const IN_WHEN = new Set(['startsAt', 'endsAt', 'isAllDay', 'timezone'])

export function thingBlocks(
  { thing, facts, fendles, notes }: LibraryThing,
  context: ExportContext,
): Block[] {
  const allFacts = { when: eventWhen(thing, context.zone), ...facts }
  const lines = Object.entries(allFacts)
    .filter(([name]) => !IN_WHEN.has(name))
    // Ids are only meaningful to the services they come from.
    .filter(([name, value]) => value !== null && !/Id$/.test(name))
    .map(([name, value]) => plain(`${labelOf(name)}: ${factWording(name, value)}`))
  lines.push(...belongingLines({ fendles, notes }, context))
  return [heading(2, thing.name), EMPTY_LINE, ...list(lines)]
}

export function belongingLines(
  { fendles, notes }: Pick<LibraryThing, 'fendles' | 'notes'>,
  context: ExportContext,
): Inline[][] {
  const names = fendles.map((id) => context.archivePaths.namesTo(id).join(' › ')).filter(Boolean)
  const links = noteLinks(notes, context).map((link) => [link])
  return [
    ...(names.length > 0 ? [plain(`Fendles: ${names.join(', ')}`)] : []),
    ...(links.length > 0
      ? [[{ type: 'text' as const, text: 'Notes: ' }, ...joined(links, ', ')]]
      : []),
  ]
}

/** Turns "pageCount" into "Page count". */
function labelOf(name: string): string {
  return startWithCapital(name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`))
}

const REMIND_WORDING: Record<string, string> = {
  at_time: 'at its time',
  morning_of: 'in the morning',
  off: 'never',
}

function factWording(name: string, value: unknown): string {
  if (name === 'repeats') return repeatWording(String(value)) ?? String(value)
  if (name === 'remind') return REMIND_WORDING[String(value)] ?? String(value)
  if (value === true) return 'yes'
  if (Array.isArray(value)) return value.map((entry) => factWording('', entry)).join(', ')
  // Shortens times to dates.
  if (!isRecord(value)) return String(value).replace(/^(\d{4}-\d\d-\d\d)T[\d:.]+Z$/, '$1')
  if (typeof value.name === 'string') return value.name
  const facts = Object.entries(value).filter(([, inner]) => inner !== null)
  return facts
    .map(([inner, fact]) => `${labelOf(inner).toLowerCase()} ${factWording(inner, fact)}`)
    .join(', ')
}

function eventWhen(thing: LibraryThing['thing'], ownZone: string): string | null {
  const { starts_at: startsAt, ends_at: endsAt, timezone } = thing
  if (startsAt === null) return null
  const isLocalTime = keepsClockTime(thing)
  const zone = timezone ?? (isLocalTime ? 'UTC' : ownZone)
  const times = { startsAt, endsAt, timezone, allDay: thing.all_day === 1 }
  const wall = (time: string) =>
    new Date(instantToWall(Date.parse(time), zone)).toISOString().slice(0, 16).replace('T', ' ')
  const [first, last] = times.allDay
    ? [eventFirstDay(times, zone), eventLastDay(times, zone)]
    : [wall(startsAt), endsAt && wall(endsAt)]
  const span = last && last !== first ? `${first} – ${last}` : first
  return times.allDay || isLocalTime ? span : `${span} (${zone})`
}

export function noteLinks(notes: readonly NoteId[], context: ExportContext): LinkNode[] {
  return notes.flatMap((id) => {
    const path = context.notes.find(id)
    return path ? [linkToNote(id, basename(path, '.md'))] : []
  })
}

export type ExportedTask = {
  id: ThingId
  parentId: ThingId | null
  sortKey: string | null
  createdAt: string
  isDone: boolean
  content: Inline[]
  /** The notes that `content` links to. */
  notes: readonly NoteId[]
}

export function exportedTask(
  { thing, facts, notes }: LibraryThing,
  context: ExportContext,
): ExportedTask {
  const { dueOn, dueTime, dueZone, repeats, remind } = facts
  const isElsewhere = dueTime && dueZone && dueZone !== context.zone
  const details = [
    dueOn && ['due', dueOn, dueTime, isElsewhere && `(${dueZone})`].filter(Boolean).join(' '),
    repeats && factWording('repeats', repeats),
    remind && `remind ${factWording('remind', remind)}`,
  ].filter((detail) => typeof detail === 'string')
  const name = plain(thing.name)
  // Checklist items don't repeat the note of their parent.
  const linked = thing.parent_entity_id === null ? notes : []
  const links = noteLinks(linked, context)
  // If a note has the same title as the task, the task's name becomes the link to it.
  const nameLink = links.find(({ children }) => mdEqual(children, name))
  const others = links.filter((link) => link !== nameLink)
  return {
    id: thing.id,
    parentId: thing.parent_entity_id,
    sortKey: thing.sort_key,
    createdAt: thing.created_at,
    isDone: thing.state === 'done',
    content: joined(
      [nameLink ? [nameLink] : name, ...details.map(plain), ...others.map((link) => [link])],
      SEPARATOR,
    ),
    notes: linked,
  }
}

const MAX_TASKS_PER_PART = 50
/** Deeper levels are flattened, because few editors show lists that are nested more deeply. */
const MAX_LEVELS = 20

export type TaskPart = { blocks: Block[]; notes: readonly NoteId[] }

/** The parts of the page with all tasks. */
export async function* taskParts(tasks: readonly ExportedTask[]): AsyncGenerator<TaskPart> {
  const { tops, below } = treeOf(tasks)
  function itemOf(task: ExportedTask, level = 1): ListItem {
    if (level === MAX_LEVELS)
      return lineOf(
        task,
        allBelow(task).map((one) => lineOf(one, [])),
      )
    return lineOf(
      task,
      below(task).map((one) => itemOf(one, level + 1)),
    )
  }
  function allBelow(task: ExportedTask): ExportedTask[] {
    const found = [...below(task)]
    for (const one of found) found.push(...below(one))
    return found
  }
  const groups = groupBy(tops, ({ isDone }) => isDone)
  for (const [isDone, title] of [
    [false, 'Open'],
    [true, 'Done'],
  ] as const) {
    const group = groups.get(isDone) ?? []
    if (group.length > 0) yield { blocks: [heading(2, title), EMPTY_LINE], notes: [] }
    for (const part of batchesOf(group, MAX_TASKS_PER_PART)) {
      await nextTurn()
      const items = part.map((task) => itemOf(task))
      yield {
        blocks: [{ type: 'list', ordered: false, start: 1, items }],
        notes: part.flatMap((task) => task.notes),
      }
    }
  }
}

function lineOf({ isDone, content }: ExportedTask, items: ListItem[]): ListItem {
  const sublists =
    items.length > 0 ? [{ type: 'list' as const, ordered: false, start: 1, items }] : []
  return { checked: isDone, children: content, sublists }
}

/** Each task appears once, even if tasks contain each other by mistake. */
function treeOf(tasks: readonly ExportedTask[]) {
  const ids = new Set<ThingId | null>(tasks.map(({ id }) => id))
  const inside = groupBy(tasks, ({ parentId }) => parentId)
  const tops: ExportedTask[] = []
  const placed = new Set<ThingId>()
  const children = new Map<ThingId, ExportedTask[]>()
  for (const top of [...tasks.filter(({ parentId }) => !ids.has(parentId)), ...tasks]) {
    if (placed.has(top.id)) continue
    tops.push(top)
    placed.add(top.id)
    const reached = [top]
    for (const { id } of reached) {
      const below = (inside.get(id) ?? [])
        .filter((task) => !placed.has(task.id))
        .sort(byChecklistOrder)
      for (const task of below) placed.add(task.id)
      children.set(id, below)
      reached.push(...below)
    }
  }
  return { tops, below: ({ id }: ExportedTask) => children.get(id) ?? [] }
}

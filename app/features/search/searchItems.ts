import {
  type NoteHit,
  type PersonHit,
  type PlaceHit,
  placeHitKey,
  type SearchAnswer,
  type SharedNoteHit,
} from '@fendles/client/search/searchAnswer'
import type { Instant } from '@fendles/core/dates/zones'
import type { MatchRange } from '@fendles/core/search/evidence'
import { shownCountLabel } from '@fendles/core/search/searchOutcome'
import { tasksByDay } from '@fendles/core/tasks/lists/taskBands'
import { type CardRow, listRow } from '@fendles/core/tasks/lists/taskList'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { numberWording } from '@fendles/core/wording/count'
import { type SelectableRow, selectableTask } from '../../parts/lists/selection/selectableRow'
import type { ConversationHit } from './foundConversations'
import type { FendleHit } from './foundFendles'
import { SEARCH_PAGE } from './searchQueries'

export type SearchItem = { key: string } & (
  | { kind: 'label'; label: string; about?: string }
  | { kind: 'fendle'; fendle: FendleHit }
  | { kind: 'place'; place: PlaceHit }
  | { kind: 'person'; person: PersonHit }
  | { kind: 'task'; entry: CardRow; marks: readonly MatchRange[] }
  | { kind: 'note'; note: NoteHit }
  | { kind: 'shared'; note: SharedNoteHit }
  | { kind: 'conversation'; conversation: ConversationHit }
  | { kind: 'more'; band: Band; label: string }
)

export type Band =
  | 'fendles'
  | 'places'
  | 'people'
  | 'tasks'
  | 'notes'
  | 'shared'
  | 'files'
  | 'conversations'
  | 'related'

type ShownRows = Record<Band, number>

/**
 * How many rows each section shows at first. Sections above the notes are short, so that the first
 * notes are visible.
 */
export const FIRST_ROWS: ShownRows = {
  fendles: 3,
  places: 3,
  people: 3,
  tasks: 4,
  notes: SEARCH_PAGE,
  shared: SEARCH_PAGE,
  files: SEARCH_PAGE,
  conversations: 3,
  related: SEARCH_PAGE,
}

type Found = {
  answer: SearchAnswer
  /** The tasks in the order in which they are shown. */
  tasks: readonly TaskRow[]
  fendles: readonly FendleHit[]
  conversations: readonly ConversationHit[]
  inFiles: readonly NoteHit[]
  related: readonly NoteHit[]
}
type Days = { now: Instant; zone: string }

export function searchItems(results: Found, shown: ShownRows, days: Days): SearchItem[] {
  const { places, people, notes, shared: others } = results.answer
  const { fendles, conversations, inFiles, related } = results
  const files = { label: 'Files, pages and recordings', total: inFiles.length }
  const marks = new Map(
    results.answer.tasks.rows.map(({ task, nameHighlights }) => [task.id, nameHighlights]),
  )
  const tasks = results.tasks.flatMap((task) =>
    taskEntry(task, days).map((entry) => taskItem(entry, marks.get(task.id) ?? [])),
  )
  return [
    ...band('fendles', { label: 'Fendles', total: fendles.length }, shown, fendles.map(fendleItem)),
    ...band('places', { label: 'Places', total: places.total }, shown, places.rows.map(placeItem)),
    ...band('people', { label: 'People', total: people.total }, shown, people.rows.map(personItem)),
    ...band('tasks', { label: 'Tasks', total: results.answer.tasks.total }, shown, tasks),
    ...band('notes', { label: 'Notes', total: notes.total }, shown, notes.rows.map(noteItem)),
    ...band(
      'shared',
      { label: 'Shared with you', total: others.total },
      shown,
      others.rows.map(sharedItem),
    ),
    ...band('files', files, shown, inFiles.map(noteItem)),
    ...band(
      'conversations',
      { label: 'Chats', total: conversations.length },
      shown,
      conversations.map(conversationItem),
    ),
    ...band(
      'related',
      { label: 'Related', total: related.length, about: 'Similar in meaning' },
      shown,
      related.map(noteItem),
    ),
  ]
}

/** Only notes and tasks can be selected. */
export function toSelectableRows(item: SearchItem): SelectableRow[] {
  if (item.kind === 'note') return [item.note]
  if (item.kind !== 'task') return []
  return [selectableTask(item.entry.row.task)]
}

type Head = { label: string; total: number; about?: string }

function band(name: Band, head: Head, shown: ShownRows, all: SearchItem[]): SearchItem[] {
  const { label, total, about } = head
  const rows = all.slice(0, shown[name])
  if (rows.length === 0) return []
  const more = shownCountLabel(rows.length, total, label.toLowerCase())
  return [
    { kind: 'label', key: `label:${name}`, label: `${label} · ${numberWording(total)}`, about },
    ...rows,
    ...(more ? [{ kind: 'more' as const, key: `more:${name}`, band: name, label: more }] : []),
  ]
}

function fendleItem(fendle: FendleHit): SearchItem {
  return { kind: 'fendle', key: `fendle:${fendle.id}`, fendle }
}

function placeItem(place: PlaceHit): SearchItem {
  return { kind: 'place', key: placeHitKey(place), place }
}

function personItem(person: PersonHit): SearchItem {
  return { kind: 'person', key: `person:${person.id}`, person }
}

function taskItem(entry: CardRow, marks: readonly MatchRange[]): SearchItem {
  return { kind: 'task', key: `task:${entry.row.task.id}`, entry, marks }
}

function conversationItem(conversation: ConversationHit): SearchItem {
  return { kind: 'conversation', key: `conversation:${conversation.id}`, conversation }
}

function sharedItem(note: SharedNoteHit): SearchItem {
  return { kind: 'shared', key: `shared:${note.id}`, note }
}

function noteItem(note: NoteHit): SearchItem {
  return { kind: 'note', key: `note:${note.id}`, note }
}

/** Shows the due date of open tasks, but not of completed ones. */
function taskEntry(task: TaskRow, days: Days): CardRow[] {
  if (task.state === 'done') return [{ kind: 'row', row: listRow('done', task), shownLines: [] }]
  return tasksByDay([task], { ...days, checklists: null })
}

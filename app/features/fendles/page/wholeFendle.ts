import type { PlaceOnFendle } from '@fendles/client/reads/fendles/fendlePage'
import type { NoteFiling } from '@fendles/client/reads/fendles/filings'
import { type ListedNote, nameOfListed } from '@fendles/client/reads/notes/noteLists'
import type { FendleId } from '@fendles/core/ids/recordId'
import { livedDayOf } from '@fendles/core/tasks/livedDay'
import { type TaskReadRow, type TaskRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { groupBy } from '@fendles/core/values/groupBy'
import type { FendleLens } from './bodyItems'
import type { PageRow } from './fendleTable'

export type WholeFendle = {
  rows: Record<FendleLens, readonly PageRow[]>
  openTasks: readonly TaskRow[]
  doneTasks: readonly TaskRow[]
  places: readonly PlaceOnFendle[]
}

type Read = {
  notes: readonly ListedNote[]
  open: readonly TaskReadRow[]
  done: readonly TaskReadRow[]
  places: readonly PlaceOnFendle[]
  /** The fendles of each note. The note's tasks are on the same ones. */
  filings: readonly NoteFiling[]
  zone: string
}

export function wholeFendle(read: Read): WholeFendle {
  const openTasks = read.open.map(taskRowFromRead)
  const doneTasks = read.done.map(taskRowFromRead)
  const filings = groupBy(read.filings, ({ noteId }) => noteId)
  const notes = read.notes.map(rowOfNote)
  const rowOf = (task: TaskRow) => {
    const fendleIds = (filings.get(task.noteId) ?? []).map(({ fendleId }) => fendleId)
    return rowOfTask(task, fendleIds, read.zone)
  }
  const open = openTasks.map(rowOf)
  const done = doneTasks.map(rowOf)
  const places = read.places.map(rowOfPlace)
  const withoutDone = [...notes, ...open, ...places]
  const rows = {
    // "All" lists completed tasks only if there is nothing else.
    all: withoutDone.length > 0 ? withoutDone : done,
    notes,
    tasks: [...open, ...done],
    places,
  }
  return { rows, openTasks, doneTasks, places: read.places }
}

function rowOfNote(note: ListedNote): PageRow {
  const { id, createdAt, editedAt = createdAt, fendleIds = [] } = note
  return {
    id,
    createdAt,
    editedAt,
    fendleIds,
    day: null,
    // A getter, because the names of thousands of notes are only needed for sorting by name.
    get name() {
      return nameOfListed(note)
    },
  }
}

function rowOfTask(task: TaskRow, fendleIds: FendleId[], zone: string): PageRow {
  const { id, text: name, createdAt, updatedAt: editedAt } = task
  const day = livedDayOf(task, zone)
  return {
    id,
    name,
    createdAt,
    editedAt,
    fendleIds,
    day: day && `${day.key} ${day.time ?? ''}`,
  }
}

function rowOfPlace({ id, name, createdAt, updatedAt, fendleIds }: PlaceOnFendle): PageRow {
  return { id, name, createdAt, editedAt: updatedAt, day: null, fendleIds: JSON.parse(fendleIds) }
}

/*
 * Turns undated tasks into cards, newest first. A note with enough of them gets one card under its
 * title, while tasks of other notes collect in a run of loose tasks that the next note card ends.
 * Creation times decide the order of the cards; within a card, the person's own order comes first.
 */
import type { NoteId } from '../../ids/recordId'
import { compareTexts } from '../../values/compareTexts'
import { groupBy } from '../../values/groupBy'
import type { TaskRow } from '../taskRow'
import { arrangeOnCard } from './arrangeOnCard'
import type { TaskClasses } from './taskClasses'
import { listRow, type TaskCard, type TaskList } from './taskList'
import { byKey, byOrderInNote, byPersonsOrder, madeAt } from './taskOrder'

/** A note with at least this many undated tasks gets its own card. */
const MIN_TASKS_FOR_NOTE_CARD = 3

/** A task of a note without a card of its own. Loose tasks share a card until the next note's card. */
type LooseTask = { kind: 'loose'; id: string; madeAt: number; task: TaskRow }
type NoteGroup = { kind: 'note'; id: NoteId; madeAt: number; title: string; tasks: TaskRow[] }

export function buildNoDate({ undated }: Pick<TaskClasses, 'undated'>): TaskList {
  // A loose task is placed by its own creation time, a note group by that of its note. The id
  // breaks ties, so equal times still give a fixed order.
  const entries = entriesByNote(undated).sort(
    (a, b) => b.madeAt - a.madeAt || compareTexts(a.id, b.id),
  )
  const cards: TaskCard[] = []
  let loose: TaskRow[] = []
  const closeRun = () => {
    if (loose.length > 0) cards.push(looseCard(loose))
    loose = []
  }
  for (const entry of entries) {
    if (entry.kind === 'loose') {
      loose.push(entry.task)
      continue
    }
    // The run holds newer tasks than this note, so its card has to be pushed first. Loose tasks of
    // 5 and 2 October around a note of 3 October give three cards.
    closeRun()
    cards.push(noteCard(entry))
  }
  closeRun()
  const emptyLine = undated.length === 0 ? 'No tasks without a date' : null
  return { cards, emptyLine }
}

/**
 * Unreadable dates are dropped, because a single NaN would make `Math.max` return NaN and upset
 * the sort. If none are left, the tasks' own times are used. `tasks` must not be empty, or the
 * result is -Infinity.
 */
function noteMadeAt(tasks: readonly TaskRow[]): number {
  const noteTimes = tasks.map((task) => Date.parse(task.noteCreatedAt)).filter(Number.isFinite)
  return Math.max(...(noteTimes.length > 0 ? noteTimes : tasks.map(madeAt)))
}

function entriesByNote(tasks: readonly TaskRow[]): (LooseTask | NoteGroup)[] {
  return [...groupBy(tasks, ({ noteId }) => noteId)].flatMap(
    ([id, group]): (LooseTask | NoteGroup)[] => {
      if (group.length < MIN_TASKS_FOR_NOTE_CARD) {
        return group.map((task) => ({ kind: 'loose', id: task.id, madeAt: madeAt(task), task }))
      }
      const title = group[0]?.noteTitle.trim() ?? ''
      return [{ kind: 'note', id, madeAt: noteMadeAt(group), title, tasks: group }]
    },
  )
}

function looseCard(tasks: TaskRow[]): TaskCard {
  // Sorts a copy, so that `tasks[0]` in the key below is still the newest task of the run,
  // whichever row comes first.
  const rows = [...tasks].sort(byOrderThenNewest).map((task) => listRow('noDate', task))
  return {
    key: `noDate:loose:${tasks[0]?.id}`,
    head: null,
    day: null,
    entries: arrangeOnCard(rows),
  }
}

function noteCard({ id, title, tasks }: NoteGroup): TaskCard {
  // Unlike on a loose card, tasks without a place in the person's order run from oldest to newest
  // here.
  const rows = tasks
    .sort(byPersonsOrder)
    .map((task) => listRow('noDate', task, { underNote: true }))
  return {
    key: `noDate:note:${id}`,
    head: null,
    day: null,
    entries: [
      { kind: 'note', noteId: id, title: title || 'Untitled note' },
      ...arrangeOnCard(rows),
    ],
  }
}

function byOrderThenNewest(a: TaskRow, b: TaskRow): number {
  return byKey(manualKey(a), manualKey(b)) || madeAt(b) - madeAt(a) || byOrderInNote(a, b)
}

/** The person's own order. Other values of `sortKey` only order the lines of a checklist. */
function manualKey({ listSortKey, sortKey }: TaskRow): string | null {
  return listSortKey ?? (sortKey?.startsWith('manual:') ? sortKey : null)
}

import type { ThingId } from '../ids/recordId'
import { claimOnFirstChange, type TaskOrigin, unclaimedOrigin } from './taskOrigin'

export type TaskState = 'open' | 'done'

/** A null state means open. */
export type StateOfTask = {
  id: ThingId
  state: TaskState | null
  stateAt: string | null
  stateChangeId: string | null
  origin: TaskOrigin | null
  parentTaskId: ThingId | null
}

type NextState = { state: TaskState; stateAt: string | null }

/** What a write changed, kept for undo and in case the server refuses it. `state` and `stateAt` are the old values. */
export type StateChange = {
  id: ThingId
  state: TaskState | null
  stateAt: string | null
  beforeChangeId: string | null
  after: NextState
  originChange?: { before: Exclude<TaskOrigin, 'person'>; after: 'person' }
}

/** `byRule` is false only for the task that the person ticked or unticked. */
export type PlannedWrite = {
  id: ThingId
  next: NextState
  payload: NextState & { origin?: 'person' }
  change: StateChange
  byRule: boolean
}

type TickedTask = {
  tapped: StateOfTask
  subtasks: readonly StateOfTask[]
  parent: StateOfTask | null
  parentSubtasks: readonly StateOfTask[]
}

/** Completes a task and its open subtasks. Completing the last open subtask also completes its task. */
export function planTick(
  { tapped, subtasks, parent, parentSubtasks }: TickedTask,
  stateAt: string,
): PlannedWrite[] {
  if (tapped.parentTaskId === null) {
    return [
      personsWrite(tapped, doneAt(finishTime(stateAt, subtasks))),
      ...subtasks.filter(isOpen).map((line) => writeByRule(line, doneAt(stateAt))),
    ]
  }
  const others = parentSubtasks.filter(({ id }) => id !== tapped.id)
  const finishesParent = parent !== null && isOpen(parent) && !others.some(isOpen)
  return [
    personsWrite(tapped, doneAt(stateAt)),
    ...(finishesParent ? [writeByRule(parent, doneAt(finishTime(stateAt, others)))] : []),
  ]
}

/** Reopening a subtask also reopens its task, unless the subtask was completed later than the task. */
export function planUntick({
  tapped,
  parent,
}: Pick<TickedTask, 'tapped' | 'parent'>): PlannedWrite[] {
  const reopensParent =
    tapped.parentTaskId !== null &&
    parent !== null &&
    !isOpen(parent) &&
    wasDoneWith(tapped.stateAt, parent.stateAt)
  return [personsWrite(tapped, OPEN), ...(reopensParent ? [writeByRule(parent, OPEN)] : [])]
}

/** Reopens a task with all its subtasks. */
export function planReset({
  task,
  subtasks,
}: {
  task: StateOfTask
  subtasks: readonly StateOfTask[]
}): PlannedWrite[] {
  return [...subtasks, task].filter((row) => !isOpen(row)).map((row) => writeByRule(row, OPEN))
}

export function changesOf(plan: readonly PlannedWrite[]): StateChange[] {
  return plan.map(({ change }) => change)
}

/**
 * Tasks are never done earlier than their subtasks, whose times may come from a device with a faster clock. Otherwise,
 * reopening such a subtask wouldn't reopen its task.
 */
function finishTime(time: string, rows: readonly Pick<StateOfTask, 'state' | 'stateAt'>[]): string {
  return rows
    .filter(({ state }) => state === 'done')
    .reduce(
      (latest, { stateAt }) =>
        stateAt !== null && microseconds(stateAt) > microseconds(latest) ? stateAt : latest,
      time,
    )
}

/** Whether a subtask was completed before its task or at the same time. */
export function wasDoneWith(lineAt: string | null, taskAt: string | null): boolean {
  const line = Date.parse(lineAt ?? '')
  const task = Date.parse(taskAt ?? '')
  return Number.isNaN(line) || Number.isNaN(task) || line <= task
}

const OPEN: NextState = { state: 'open', stateAt: null }

function doneAt(stateAt: string): NextState {
  return { state: 'done', stateAt }
}

function isOpen({ state }: StateOfTask): boolean {
  return state !== 'done'
}

function writeByRule(task: StateOfTask, next: NextState): PlannedWrite {
  const { id, state, stateAt, stateChangeId } = task
  const change = { id, state, stateAt, beforeChangeId: stateChangeId, after: { ...next } }
  return { id, next, payload: { ...next }, change, byRule: true }
}

function personsWrite(task: StateOfTask, next: NextState): PlannedWrite {
  const write = writeByRule(task, next)
  const unclaimed = unclaimedOrigin(task.origin)
  const originChange = unclaimed && { before: unclaimed, after: 'person' as const }
  return {
    ...write,
    payload: { ...next, ...claimOnFirstChange(task.origin) },
    change: { ...write.change, ...(originChange && { originChange }) },
    byRule: false,
  }
}

/** `Date` only has milliseconds, but stored times have microseconds. */
function microseconds(time: string): number {
  const milliseconds = Date.parse(time)
  if (Number.isNaN(milliseconds)) return Number.NEGATIVE_INFINITY
  const finer = /\.\d{3}(\d{1,3})/.exec(time)?.[1] ?? ''
  return milliseconds * 1000 + Number(finer.padEnd(3, '0'))
}

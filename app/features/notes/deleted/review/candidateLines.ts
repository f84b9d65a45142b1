import { REMIND_OPTIONS } from '@fendles/app/parts/tasks/day/remindOptions'
import { shownLines } from '@fendles/core/note-text/previewLines'
import { describeRecurrence } from '@fendles/core/tasks/taskRepeat'
import { thingKindSchema, thingKinds } from '@fendles/core/things/thingKinds'
import type { RestoreCandidate } from '@fendles/core/wire/restoreReview'

export function candidateLines(
  candidate: RestoreCandidate,
  all: readonly RestoreCandidate[],
): string[] {
  const { name, kind, stateAt, recurrence, remind } = candidate
  const words = shownLines(candidate.anchorText ?? '')
    .map(({ text }) => text)
    .join(' ')
  const { entityDeleted, linkDeleted } = candidate
  const wereDeletedTogether = linkDeleted === entityDeleted
  const lines = [
    kind === 'task' ? 'Task' : `Linked ${nameOfKind(kind)}`,
    candidate.state && `State: ${STATES[candidate.state] ?? candidate.state}`,
    stateAt && `State changed: ${displayReviewDate(stateAt)}`,
    dayLine(candidate),
    recurrence && `Repeats: ${describeRecurrence(recurrence) ?? 'schedule needs review'}`,
    remind && `Reminder: ${REMIND_OPTIONS.find((one) => one.remind === remind)?.label ?? 'set'}`,
    words !== '' && words !== name && `From this note: ${words}`,
    parentLine(candidate, all),
    entityDeleted ? `Deleted: ${displayReviewDate(entityDeleted)}` : 'Still saved',
    linkDeleted &&
      !wereDeletedTogether &&
      `Link to this note deleted: ${displayReviewDate(linkDeleted)}`,
    candidate.newerDeletion && 'Deleted later; cannot be restored here.',
  ]
  return lines.flatMap((line) => line || [])
}

function nameOfKind(kind: string): string {
  const known = thingKindSchema.safeParse(kind).data
  return known ? thingKinds[known].wording.label.toLowerCase() : 'thing'
}

const STATES: Record<string, string> = { open: 'To do', done: 'Done' }

function dayLine({ dueOn, dueTime, dueZone }: RestoreCandidate): string | null {
  if (!dueOn) return null
  return `Day: ${[dueOn, dueTime, dueZone && `(${dueZone})`].filter(Boolean).join(' ')}`
}

function parentLine(
  { parentId, parentName }: RestoreCandidate,
  all: readonly RestoreCandidate[],
): string | null {
  if (!parentId) return null
  const name = parentName ?? all.find(({ id }) => id === parentId)?.name
  return name ? `Parent task: ${name}` : 'Parent task is unavailable'
}

function displayReviewDate(text: string): string {
  const date = new Date(text)
  if (Number.isNaN(date.getTime())) return text
  return date.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' })
}

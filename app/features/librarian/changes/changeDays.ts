import type { Moment } from '@fendles/app/base/dates/useMoment'
import { dayValueWording } from '@fendles/core/dates/dayWording'
import { dayDiffInZone, dayKeyInZone } from '@fendles/core/dates/zones'
import { receiptTitle } from '@fendles/core/librarian/receiptTitle'
import { titleBeginsWith } from '@fendles/core/note-titles/titleRepeatsFirstSentence'
import { groupBy } from '@fendles/core/values/groupBy'
import type { LoggedChange } from '@fendles/core/wire/librarian'
import type { AcceptedMerge } from '@fendles/core/wire/suggestions'
import { factLine } from '@fendles/core/wording/factLine'

/** A change by the Librarian or a connected app, or a merge that the person has accepted. */
export type ChangeEvent = {
  id: string
  kind: 'act' | 'merge'
  title: string
  evidence: string
  occurredAt: string
  /** "stays" means that the change can't be undone. */
  state: 'done' | 'undone' | 'stays'
}

export type ChangeDay = { label: string; events: ChangeEvent[] }

const MAX_AGE_DAYS = 30

/**
 * Changes are read page by page, so merges before `mergesSince` are left out until the other changes of that time have
 * been read.
 */
export function changeDays({ changes, merges, mergesSince }: Changes, moment: Moment): ChangeDay[] {
  const events = [
    ...changes.filter(wasMade).map((change) => changeEvent(change, moment)),
    ...merges.map(mergeEvent).filter(({ occurredAt }) => occurredAt >= mergesSince),
  ]
  return groupChangesByDay(events, moment)
}

type Changes = {
  changes: readonly LoggedChange[]
  merges: readonly AcceptedMerge[]
  mergesSince: string
}

export function groupChangesByDay(events: readonly ChangeEvent[], moment: Moment): ChangeDay[] {
  const { now, zone } = moment
  // A change can seem to be from tomorrow if this device's clock is behind. Count it as today's.
  const ageOf = ({ occurredAt }: ChangeEvent) => Math.max(0, dayDiffInZone(occurredAt, now, zone))
  const recent = events
    .filter((event) => ageOf(event) <= MAX_AGE_DAYS)
    .sort((a, b) => Date.parse(b.occurredAt) - Date.parse(a.occurredAt))
  return [...groupBy(recent, ageOf)].map(([age, ofDay]) => ({
    label: dayLabel(age, ofDay[0]?.occurredAt ?? '', moment),
    events: ofDay,
  }))
}

function wasMade({ status }: LoggedChange): boolean {
  return status === 'applied' || status === 'undone'
}

function dayLabel(age: number, time: string, { now, zone }: Moment): string {
  if (age === 0) return 'Today'
  if (age === 1) return 'Yesterday'
  return dayValueWording({ key: dayKeyInZone(time, zone), time: null }, dayKeyInZone(now, zone))
}

function changeEvent(change: LoggedChange, moment: Moment): ChangeEvent {
  const { id, status, appliedAt, createdAt } = change
  const occurredAt = appliedAt ?? createdAt
  const underDay = dayKeyInZone(occurredAt, moment.zone)
  return {
    id,
    kind: 'act',
    evidence: evidenceLine(change),
    occurredAt,
    title: receiptTitle(change, { ...moment, underDay }),
    state: status === 'undone' ? 'undone' : 'done',
  }
}

function mergeEvent(merge: AcceptedMerge): ChangeEvent {
  const { id, foldedTitle, intoTitle, fendle, acceptedAt, undoneAt, undoable } = merge
  return {
    id,
    kind: 'merge',
    title: `Merged “${foldedTitle}” into “${intoTitle}”`,
    // The fendle tells merges of notes with the same title apart.
    evidence: factLine([fendle && `On ${fendle}`, 'As you decided']) ?? '',
    occurredAt: acceptedAt,
    state: undoneAt ? 'undone' : undoable ? 'done' : 'stays',
  }
}

/** Quotes the sentence of a note that was the reason for the change, or says where the change came from. */
function evidenceLine({ summary, madeBy, threadId, changeSetId, ...why }: LoggedChange): string {
  // An untitled note may be named by its first words, which are often the same as the reason. Don't show them twice.
  const [, name = ''] = /“(.+)”/.exec(summary) ?? []
  const rationale = why.rationale?.trim()
  const reason = rationale && !titleBeginsWith(name, rationale) && rationale
  const origin = ORIGINS[madeBy] ?? (threadId ? ORIGINS.chat : changeSetId && 'As proposed')
  const from = origin || 'By the Librarian'
  if (!reason) return from
  return madeBy === 'mcp' ? `${from} · “${reason}”` : `“${reason}”`
}

const ORIGINS: Record<string, string> = {
  filing: 'When you saved it',
  librarian: 'By the Librarian',
  fill: 'You asked what belongs there',
  rebuild: 'From your new shape',
  chat: 'From a chat',
  mcp: 'From a connected app',
}

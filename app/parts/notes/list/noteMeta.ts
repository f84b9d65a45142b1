import type { NoteRowText } from '@fendles/client/reads/notes/noteLists'
import { capturedToken } from '@fendles/core/dates/dayWording'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { count } from '@fendles/core/wording/count'
import { SEPARATOR } from '@fendles/core/wording/typography'
import type { ListContext } from '../../lists/listTable'

/**
 * "3 tasks · edited 7 Mar" if the list is sorted by edits. Otherwise "3 tasks · 2 Mar", with the day the note was
 * added.
 */
export function noteMeta(
  { openTasks, createdAt, editedAt }: NoteRowText,
  sortedBy: string,
  { now, zone }: Pick<ListContext, 'now' | 'zone'>,
): string {
  const isByEdits = sortedBy === 'edited'
  const day = capturedToken(isByEdits ? editedAt : createdAt, now, zone) ?? ''
  const date = isByEdits ? `edited ${day}` : day
  return startWithCapital(openTasks > 0 ? `${count(openTasks, 'task')}${SEPARATOR}${date}` : date)
}

/** The `editedAt` of an archived note is about when it was archived. */
export function archivedMeta(
  { editedAt, fendleId }: NoteRowText,
  { now, zone, fendles }: ListContext,
): string {
  const date = `Archived ${capturedToken(editedAt, now, zone)}`
  const fendleName = fendleId && fendles.byId.get(fendleId)?.name
  return fendleName ? `${date}${SEPARATOR}${fendleName}` : date
}

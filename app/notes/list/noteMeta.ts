import type { NoteRowWords } from '@fendles/client/reads/noteLists'
import { dayMonthToken, monthName } from '@fendles/core/dates/dayWords'
import { monthKeyInZone } from '@fendles/core/dates/zones'
import { count } from '@fendles/core/wording/count'
import type { ListSurroundings } from '../../lists/listTable'

/** "3 tasks · edited 7 Mar": by the date that sorts the list, so one sees why a note stands there. */
export function noteMeta(
  { openTasks, createdAt, editedAt }: NoteRowWords,
  sortedBy: string,
  { now, zone }: ListSurroundings,
): string {
  const date =
    sortedBy === 'edited'
      ? `edited ${dayMonthToken(editedAt, now, zone)}`
      : `added ${dayMonthToken(createdAt, now, zone)}`
  return openTasks > 0 ? `${count(openTasks, 'task')} · ${date}` : date
}

/** "archived 7 Mar · Recipes" */
export function archivedMeta(
  { editedAt, fendleId }: NoteRowWords,
  { now, zone, fendles }: ListSurroundings,
): string {
  const date = `archived ${dayMonthToken(editedAt, now, zone)}`
  const fendleName = fendleId && fendles.byId.get(fendleId)?.name
  return fendleName ? `${date} · ${fendleName}` : date
}

/** Where in the list a note is, for whoever goes through it quickly: "March 2025". */
export function monthWords(time: string, zone: string): string {
  const key = monthKeyInZone(time, zone)
  return `${monthName(key)} ${key.slice(0, 4)}`
}

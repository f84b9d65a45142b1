import { recentCardMeta } from '@fendles/app/parts/notes/recentCard'
import type { RecentNote } from '@fendles/client/reads/recentNotes'
import { capturedToken } from '@fendles/core/dates/dayWording'
import { SEPARATOR } from '@fendles/core/wording/typography'

export type PageDays = {
  /** The field that sorts the page. */
  sortedBy: string
  now: Date
  tz: string
}

/** "Edited 7 Mar · Seeds": by the date that sorts the page, so one sees why a note stands there. */
export function pageNoteMeta(note: RecentNote, { sortedBy, now, tz }: PageDays): string {
  if (sortedBy !== 'edited') return recentCardMeta(note, now, tz)
  const edited = `Edited ${capturedToken(note.editedAt, now, tz)}`
  const fendle = note.fendleName?.trim()
  return fendle ? `${edited}${SEPARATOR}${fendle}` : edited
}

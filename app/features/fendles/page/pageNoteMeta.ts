import { recentCardMeta } from '@fendles/app/parts/notes/recentCard'
import type { RecentNote } from '@fendles/client/reads/notes/recentNotes'
import { capturedToken } from '@fendles/core/dates/dayWording'
import { SEPARATOR } from '@fendles/core/wording/typography'

export type NoteMetaContext = {
  /** What the page's notes are sorted by, such as "edited". */
  sortedBy: string
  now: Date
  zone: string
}

/** A note's date and fendle: "7 Mar · Seeds", or "Edited 7 Mar · Seeds" if sorted by last edit. */
export function pageNoteMeta(note: RecentNote, { sortedBy, now, zone }: NoteMetaContext): string {
  if (sortedBy !== 'edited') return recentCardMeta(note, now, zone)
  const edited = `Edited ${capturedToken(note.editedAt, now, zone)}`
  const fendle = note.fendleName?.trim()
  return fendle ? `${edited}${SEPARATOR}${fendle}` : edited
}

import { dayKeyInZone } from '../dates/zones'
import { rowDayWording } from '../tasks/rowDayWording'
import { dayFromOldFields } from '../tasks/taskDay'
import type { ChatCitation } from '../wire/chatStream'
import { count } from '../wording/count'

export function nonEmptyCitations(citations: readonly ChatCitation[]): ChatCitation[] {
  return citations.filter(({ snippet }) => snippet.trim() !== '')
}

export const citationSourcesLabel = (sources: number) => count(sources, 'source')

/** A cited note is shown as a card. If its text isn't on this device, only the cited passage is shown. */
export function citationDisplay(
  snippet: string,
  noteContent: string | null | undefined,
): 'card' | 'chip' | 'none' {
  if (noteContent?.trim()) return 'card'
  return snippet.trim() ? 'chip' : 'none'
}

type DueNote = { dueAt: string | null; dueAllDay: boolean }

/** "Tomorrow · 3pm", if the note has a due date. */
export function citationDayWording(note: DueNote, now: Date, zone: string): string | null {
  const { dueOn, dueTime } = dayFromOldFields(note, zone)
  if (!dueOn) return null
  return rowDayWording({ key: dueOn, time: dueTime }, dayKeyInZone(now, zone))?.text ?? null
}

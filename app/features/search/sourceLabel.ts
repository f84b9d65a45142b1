import type { NoteHit } from '@fendles/client/search/searchAnswer'
import { foundFileLabel } from '@fendles/core/search/foundFile'
import { formatClock } from '@fendles/core/wording/formatClock'
import { SEPARATOR } from '@fendles/core/wording/typography'

const LABELS: Partial<Record<string, string>> = {
  source: 'Saved page',
  file: 'Saved file',
  photo: 'Picture',
  recording: 'Recording',
  subject: 'Named in this note',
  place: 'Place',
}

/** Says where the match was found. Null for the note's own text. */
export function sourceLabel({ title, matchedIn, recording, file }: NoteHit): string | null {
  if (!recording) return (file && foundFileLabel(file, title)) || (LABELS[matchedIn] ?? null)
  const { startMs } = recording
  return startMs === null ? 'Recording' : `Recording${SEPARATOR}${formatClock(startMs / 1000)}`
}

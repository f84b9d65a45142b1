import type { NoteHit } from '@fendles/client/search/searchAnswer'
import { formatClock } from '@fendles/core/wording/formatClock'
import { SEPARATOR } from '@fendles/core/wording/typography'

/** What belongs to a note and isn't its own text. */
const LABELS: Partial<Record<string, string>> = {
  source: 'Saved page',
  file: 'Saved file',
  photo: 'Picture',
  recording: 'Recording',
  subject: 'Named in this note',
  place: 'Place',
}

/** Says of found words where they stand; null for those of the note itself. */
export function sourceLabel({ matchedIn, recording }: NoteHit): string | null {
  if (!recording) return LABELS[matchedIn] ?? null
  const { startMs } = recording
  return startMs === null ? 'Recording' : `Recording${SEPARATOR}${formatClock(startMs / 1000)}`
}

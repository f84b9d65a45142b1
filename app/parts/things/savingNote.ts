import type { NoteOfThing } from '@fendles/client/reads/notesOfThing'
import { compareTexts } from '@fendles/core/values/compareTexts'

/** The note that a thing was saved with; `by` tells whether the person wrote of it there. */
export type SavingNote = { note: NoteOfThing; by: 'save' | 'person' }

export function savingNote(notes: readonly NoteOfThing[], createdBy: string): SavingNote | null {
  if (createdBy === 'llm') {
    const first = firstOf(notes, ({ linkedAt, createdAt, noteId }) => [linkedAt, createdAt, noteId])
    return first && { note: first, by: first.linkedBy === 'user' ? 'person' : 'save' }
  }
  const written = notes.filter(
    ({ linkedBy, content }) => linkedBy === 'user' && content.trim() !== '',
  )
  const first = firstOf(written, ({ createdAt, noteId }) => [createdAt, noteId])
  return first && { note: first, by: 'person' }
}

/** The first by its earliest text, then by the next. */
function firstOf(
  notes: readonly NoteOfThing[],
  keysOf: (note: NoteOfThing) => readonly string[],
): NoteOfThing | null {
  const [first = null] = notes.toSorted((a, b) => {
    const others = keysOf(b)
    return keysOf(a).reduce((order, key, at) => order || compareTexts(key, others[at] ?? ''), 0)
  })
  return first
}

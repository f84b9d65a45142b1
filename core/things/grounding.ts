// Nothing uses this yet.

import { containsWholeWords, foldForMatch } from '../ids/textFolding'

type GroundingVerdict = {
  grounded: boolean
  reason: 'no_surface_text' | 'in_note' | 'in_attachment' | 'in_transcript' | 'surface_not_in_note'
}

type FoundThing = {
  /** The words in the note that AI took for the name of the thing. */
  surfaceText?: string | null
  noteText: string
  attachmentTexts?: readonly string[]
}

type FoundPlace = FoundThing & { transcriptTexts?: readonly string[] }

/** Checks whether a place that AI found in a note is really mentioned there. */
export function placeIsGrounded(found: FoundPlace): GroundingVerdict {
  const surfaceText = found.surfaceText?.trim() ?? ''
  if (surfaceText === '') return { grounded: false, reason: 'no_surface_text' }

  const holdsIt = (text: string) => containsWholeWords(text, surfaceText)
  if (noteMentions(found.noteText, surfaceText)) return { grounded: true, reason: 'in_note' }
  if (found.attachmentTexts?.some(holdsIt)) return { grounded: true, reason: 'in_attachment' }
  if (found.transcriptTexts?.some(holdsIt)) return { grounded: true, reason: 'in_transcript' }
  return { grounded: false, reason: 'surface_not_in_note' }
}

export function thingIsGrounded({
  surfaceText,
  noteText,
  attachmentTexts,
}: FoundThing): GroundingVerdict {
  return placeIsGrounded({ surfaceText, noteText, attachmentTexts })
}

/** Matches parts of words as well, because names can be inflected or joined to other words. */
function noteMentions(noteText: string, surfaceText: string): boolean {
  const words = foldForMatch(surfaceText)
  return words !== '' && foldForMatch(noteText).includes(words)
}

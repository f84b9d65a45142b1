import { type MergeDraft, mergedNote, type NoteToMerge } from '@fendles/core/librarian/mergedNote'
import { isAiConsentRequired } from '../../base/api/aiConsent'

type Texts = { kept: NoteToMerge; folded: NoteToMerge; draft: MergeDraft | null }

/** How far the question for a text of both is. */
export type Draft =
  { state: 'writing' | 'answered' | 'offline' } | { state: 'failed'; error: unknown }

/** What a merge would write, and how it came to be. */
export function combinedNote({ kept, folded, draft }: Texts, asked: Draft) {
  const { title, content } = mergedNote(kept, folded, draft)
  const isDrafted = draft !== null && content === draft.content
  const line = isDrafted
    ? 'Written from both notes. Every line of theirs is in it.'
    : needsDraft({ kept, folded, draft })
      ? whyJoined(asked)
      : 'Both say the same, so the text stays as it is.'
  return { title, content, line }
}

/** A model is asked only where the two would otherwise stand one below the other. */
export function needsDraft({ kept, folded, draft }: Texts): boolean {
  return draft === null && mergedNote(kept, folded, null).content !== kept.content
}

function whyJoined(asked: Draft): string {
  const joined = 'the two texts stand one below the other.'
  if (asked.state === 'writing')
    return 'Writing one text from both. Until then, this is what you get.'
  if (asked.state === 'offline') return `You’re offline, so ${joined}`
  if (asked.state === 'failed' && isAiConsentRequired(asked.error)) return `AI is off, so ${joined}`
  return `No text of both could be written, so ${joined}`
}

import {
  isDraftUsable,
  type MergeDraft,
  mergedNote,
  type NoteToMerge,
} from '@fendles/core/librarian/mergedNote'
import { isAiConsentRequired } from '../../base/api/aiConsent'

export type MergeTexts = { kept: NoteToMerge; folded: NoteToMerge; draft: MergeDraft | null }

export type DraftRequest =
  { state: 'writing' | 'answered' | 'offline' } | { state: 'failed'; error: unknown }

/** The text that a merge would write, and a line that explains where it comes from. */
export function combinedNote({ kept, folded, draft }: MergeTexts, draftRequest: DraftRequest) {
  const { title, content } = mergedNote(kept, folded, draft)
  const line = isDrafted({ kept, folded, draft })
    ? 'Written from both notes, with nothing left out.'
    : needsDraft({ kept, folded, draft })
      ? whyJoined(draftRequest)
      : 'Both say the same, so the text stays as it is.'
  return { title, content, line }
}

/** Whether a model should write the text. Not necessary if the kept note already contains the whole other note. */
export function needsDraft(texts: MergeTexts): boolean {
  const { kept, folded } = texts
  return !isDrafted(texts) && mergedNote(kept, folded, null).content !== kept.content
}

function isDrafted({ kept, folded, draft }: MergeTexts): boolean {
  return draft !== null && isDraftUsable(draft, [kept, folded])
}

function whyJoined(draftRequest: DraftRequest): string {
  const joined = 'one text follows the other.'
  if (draftRequest.state === 'writing')
    return 'Combining the two texts. Until that’s done, one follows the other.'
  if (draftRequest.state === 'offline') return `You’re offline, so ${joined}`
  if (draftRequest.state === 'failed' && isAiConsentRequired(draftRequest.error))
    return `AI is off, so ${joined}`
  return `The texts couldn’t be combined, so ${joined}`
}

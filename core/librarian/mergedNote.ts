import { collapseWhitespace } from '../ids/textFolding'
import { linkOnlyBody } from '../links/linkOnlyBody'
import { addressKey } from '../links/webAddress'

export type NoteToMerge = {
  title: string | null
  content: string
  /** The link that it was saved from. */
  sourceUrl: string | null
  changedAt: string
}

export type MergeDraft = { title: string | null; content: string; draftedAt: string }

/** Two notes with so little in them are equal by chance. */
const SAYS_SOMETHING = /^[^\p{L}\p{N}]*(?:[\p{L}\p{N}][^\p{L}\p{N}]*){20}/u

/** Equal for two notes that say exactly the same, or are nothing but the same link. */
export function sameText({
  content,
  sourceUrl,
}: Pick<NoteToMerge, 'content' | 'sourceUrl'>): string | null {
  if (linkOnlyBody(content, sourceUrl)) return addressKey(sourceUrl)
  return SAYS_SOMETHING.test(content) ? collapseWhitespace(content) : null
}

/** What the note that stays says once it has taken in the other one. */
export function mergedNote(
  note: NoteToMerge,
  folded: NoteToMerge,
  draft: MergeDraft | null,
): { title: string | null; content: string } {
  if (draft && isWholeDraft(draft, [note, folded])) {
    return { title: draft.title ?? note.title, content: draft.content }
  }
  const title = note.title ?? folded.title
  const text = sameText(folded)
  const isSame = text !== null && text === sameText(note)
  if (isSame || note.content.includes(folded.content)) return { title, content: note.content }
  return { title, content: `${note.content}\n\n${folded.content}` }
}

/** A model wrote the draft: it counts while neither note has changed, and only if it lost no line. */
export function isWholeDraft(draft: MergeDraft, notes: readonly NoteToMerge[]): boolean {
  const drafted = new Set(linesOf(draft.content))
  return notes.every(
    ({ changedAt, content }) =>
      changedAt <= draft.draftedAt && linesOf(content).every((line) => drafted.has(line)),
  )
}

function linesOf(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
}

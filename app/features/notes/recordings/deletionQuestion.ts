import { type Decision, decision } from '@fendles/core/wording/decision'

export type NoteContent = {
  title: string | null
  content: string
  recordingCount: number
  /** Everything else that would be deleted with the note: files, tasks and subnotes. */
  otherCount: number
}

export function isEmptyWithout(deletedCount: number, note: NoteContent): boolean {
  const isBlank = `${note.title ?? ''}${note.content}`.trim() === ''
  return isBlank && note.otherCount === 0 && deletedCount >= note.recordingCount
}

/** `lostAccess` says who will no longer see the note if it is deleted too. */
export function deletionQuestion(
  count: number,
  note: NoteContent,
  lostAccess: string | null,
): Decision {
  const isMany = count > 1
  if (isEmptyWithout(count, note)) {
    return decision({
      question: 'Delete this note?',
      body: [
        `It has no text apart from ${isMany ? 'these recordings' : 'this recording'}.`,
        lostAccess,
      ]
        .filter(Boolean)
        .join(' '),
      confirm: 'Delete note',
      destructive: true,
    })
  }
  const rest = note.content.trim() === '' ? 'The rest of the note stays.' : 'The note’s text stays.'
  return decision({
    question: isMany ? `Delete all ${count} recordings?` : 'Delete this recording?',
    // Unlike notes, recordings aren't in "Recently deleted".
    body: `${rest} ${isMany ? 'Deleted recordings' : 'A deleted recording'} can’t be restored later.`,
    confirm: 'Delete',
    destructive: true,
  })
}

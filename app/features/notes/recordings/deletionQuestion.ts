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

export function deletionQuestion(count: number, note: NoteContent): Decision {
  const isMany = count > 1
  if (isEmptyWithout(count, note)) {
    return decision({
      question: 'Delete this note?',
      body: `It has no text apart from ${isMany ? 'these recordings' : 'this recording'}.`,
      confirm: 'Delete note',
      destructive: true,
    })
  }
  return decision({
    question: isMany ? `Delete all ${count} recordings?` : 'Delete this recording?',
    body: note.content.trim() === '' ? 'The rest of the note stays.' : 'The note’s text stays.',
    confirm: 'Delete',
    destructive: true,
  })
}

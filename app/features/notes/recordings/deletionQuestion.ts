import { type Decision, decision } from '@fendles/core/wording/decision'

type Note = { title: string | null; content: string; fileCount: number; recordingCount: number }

export function deletionQuestion(
  { title, content, fileCount, recordingCount }: Note,
  count: number,
): { question: Decision; deletesNote: boolean } {
  const isBlank = `${title ?? ''}${content}`.trim() === ''
  const deletesNote = isBlank && fileCount === 0 && count >= recordingCount
  const ofRecordings = count > 1 ? `Delete all ${count} recordings?` : 'Delete this recording?'
  const question = decision({
    question: deletesNote ? 'Delete this note?' : ofRecordings,
    body: deletesNote ? 'It has no text apart from this recording.' : 'The note’s text stays.',
    confirm: deletesNote ? 'Delete note' : 'Delete',
    destructive: true,
  })
  return { question, deletesNote }
}

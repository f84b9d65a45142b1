import { containsWholeWords } from '@fendles/core/ids/textFolding'
import type { NoteCardSample } from './noteCardSample'

export function subjectLine({ title, subject }: Pick<NoteCardSample, 'title' | 'subject'>) {
  const name = subject.name?.trim()
  return name && !containsWholeWords(title, name) ? name : subject.host
}

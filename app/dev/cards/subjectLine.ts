import { containsWholeWords } from '@fendles/core/ids/textFolding'
import type { NoteCardSample } from './noteCardSample'

/** The name of what the note is about. If the title already contains it, the website instead. */
export function subjectLine({ title, subject }: Pick<NoteCardSample, 'title' | 'subject'>) {
  const name = subject.name?.trim()
  return name && !containsWholeWords(title, name) ? name : subject.host
}

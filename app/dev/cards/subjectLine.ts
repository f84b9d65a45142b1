import { containsWholeWords } from '@fendles/core/ids/textFolding'
import type { NoteCardSample } from './noteCardSample'

/** What the note is about, unless the title already says so. Then the site that it is from. */
export function subjectLine({ title, subject }: Pick<NoteCardSample, 'title' | 'subject'>) {
  const name = subject.name?.trim()
  return name && !containsWholeWords(title, name) ? name : subject.host
}

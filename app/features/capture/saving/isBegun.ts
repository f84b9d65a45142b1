import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'

export function isBegun({ doc, getFiles, getRecordings }: NoteDraft): boolean {
  const { title, body } = textsOf(doc)
  return (title + body).trim() !== '' || getFiles().length > 0 || getRecordings().length > 0
}

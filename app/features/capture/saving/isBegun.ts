/*
 * Treats a draft as begun once it has text, files or recordings. Chosen fendles alone don't count.
 */
import { isEmptyDraft, type NoteDraft } from '@fendles/client/note-text/noteDraft'
import { textsOf } from '@fendles/client/writes/note-document/storedDocument'

export function isBegun({ doc, getFiles, getRecordings }: NoteDraft): boolean {
  return !isEmptyDraft({ ...textsOf(doc), files: getFiles(), recordings: getRecordings() })
}

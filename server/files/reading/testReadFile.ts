import { isoNow } from '@fendles/core/dates/rowTime'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import type { TestAccount } from '../../operations/testAccount'
import { saveFileText } from './readFileText'

/** Attaches a PDF to a note, with the text of each page as if the server had read it. */
export async function addReadPdf(
  { ask, rows }: TestAccount,
  noteId: NoteId,
  { filename, pages }: { filename: string; pages: string[] },
): Promise<string> {
  const file = { id: newId(), kind: 'pdf', mime: 'application/pdf', filename, byteSize: 1 }
  const body = { ...file, inline: false, addedAt: isoNow() }
  await ask(paths.files.upload(noteId), { method: 'POST', body })
  const starts = pages.map((_, index) => pages.slice(0, index).join('\n').length)
  saveFileText(rows, { id: file.id, noteId }, { words: pages.join('\n'), pages: starts })
  return file.id
}

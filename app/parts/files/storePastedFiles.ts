import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import type { ExpectedFile, FileInPastedText } from '@fendles/core/editor-messages/pageMessages'
import { replaceFiles } from '@fendles/core/files/fileLinks'
import { editText } from '@fendles/core/note-document/editText'
import type { TextEdit } from '@fendles/core/text-merge/textEdits'
import { UNMEASURED } from '../../base/platform/files/filePort'
import type { NoteText } from '../editor/link/noteText'
import { pastedSources } from './pastedSources'
import { describeFile, storePickedFiles } from './storePickedFiles'

/** A saved note or a draft. Its text links to files that aren't stored yet. */
type Note = {
  text: Pick<NoteText, 'doc'>
  /** Marks a file as stored. */
  settle(file: DraftFile): unknown
  forget(ids: string[]): unknown
}

/** A file in pasted text, before it is stored. If the app closes first, the note shows that the file is lost. */
export function expectedFile({ type, ...file }: ExpectedFile): DraftFile {
  const source = { ...file, mime: type, address: '', byteSize: null, ...UNMEASURED }
  return { ...describeFile(source), copyOf: file.copyOf, inline: true, isComing: true }
}

/** Returns an error message if some files couldn't be stored. The text then has their captions instead. */
export async function storePastedFiles(
  client: LibraryClient,
  note: Note,
  pasted: readonly FileInPastedText[],
): Promise<string | null> {
  const missing = new Set(pasted.map(({ id }) => id))
  const sources = await pastedSources(client, pasted)
  const refusal = await storePickedFiles(client.files, sources, async (file) => {
    await note.settle({ ...file, inline: true })
    missing.delete(file.id)
  })
  if (missing.size > 0) {
    replaceFilesByCaptions(note.text, missing)
    await note.forget([...missing])
  }
  return refusal
}

/** Keeps the letters of the captions, so that undoing the paste removes them too. */
export function replaceFilesByCaptions(
  { doc }: Pick<NoteText, 'doc'>,
  ids: ReadonlySet<string>,
): void {
  const body = doc?.getText('body')
  if (!body) return
  const edits: TextEdit[] = []
  replaceFiles(body.toString(), ({ id, isPicture, rawText, from }) => {
    if (id === null || !ids.has(id)) return rawText
    // The caption of a picture begins after "![", that of another file after "[".
    const captionStart = from + (isPicture ? 2 : 1)
    const captionEnd = from + rawText.search(/\]\(<?fendles:/)
    edits.push({ from, to: captionStart, insert: '' })
    edits.push({ from: captionEnd, to: from + rawText.length, insert: '' })
    return rawText
  })
  editText(body, edits)
}

import { type Addition, addFilesToText } from '@fendles/app/parts/files/addFilesToText'
import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'

/** Returns an error message if something couldn't be added. */
export async function addToDraft(
  files: LibraryFiles,
  draft: NoteDraft,
  addition: Addition,
): Promise<string | null> {
  const note = {
    text: draft,
    files,
    add: (file: DraftFile) => draft.setFiles([...draft.getFiles(), file]),
    showBelowText: (ids: string[]) =>
      draft.setFiles(
        draft.getFiles().map((file) => (ids.includes(file.id) ? { ...file, inline: false } : file)),
      ),
  }
  const { refusal } = await addFilesToText(note, addition)
  return refusal
}

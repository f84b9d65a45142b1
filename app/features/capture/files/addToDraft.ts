import { type Addition, addFilesToText } from '@fendles/app/parts/files/addFilesToText'
import { expectedFile, storePastedFiles } from '@fendles/app/parts/files/storePastedFiles'
import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import type { ExpectedFile, FileInPastedText } from '@fendles/core/editor-messages/pageMessages'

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
    showBelowText: (id: string) => changeFile(draft, id, { inline: false }),
  }
  const { refusal } = await addFilesToText(note, addition)
  return refusal
}

/** Lists the files of text that is pasted into a draft. `storeFilesOfDraft` then stores them. */
export function expectFilesOfDraft(draft: NoteDraft, files: readonly ExpectedFile[]): void {
  draft.setFiles([...draft.getFiles(), ...files.map(expectedFile)])
}

/** Returns an error message if some couldn't be stored. */
export function storeFilesOfDraft(
  client: LibraryClient,
  draft: NoteDraft,
  files: readonly FileInPastedText[],
): Promise<string | null> {
  const note = {
    text: draft,
    settle: (file: DraftFile) => changeFile(draft, file.id, { ...file, isComing: false }),
    forget: (ids: string[]) =>
      draft.setFiles(draft.getFiles().filter(({ id }) => !ids.includes(id))),
  }
  return storePastedFiles(client, note, files)
}

function changeFile(draft: NoteDraft, id: string, changes: Partial<DraftFile>): void {
  draft.setFiles(draft.getFiles().map((file) => (file.id === id ? { ...file, ...changes } : file)))
}

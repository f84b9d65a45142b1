import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { askForFiles } from '../../files/askForFiles'
import { addToDraft } from './addToDraft'

/** Asks for files to put into the unfinished note. */
export function askForDraftFiles(
  files: LibraryFiles,
  draft: NoteDraft,
  onFailure: (message: string) => void,
): void {
  askForFiles(async (picked) => {
    const refusal = await addToDraft(files, draft, picked)
    if (refusal) onFailure(refusal)
  })
}

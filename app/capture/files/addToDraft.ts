import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { keepPickedFiles } from '../../files/keepPickedFiles'
import type { PickedSource } from '../../platform/filePort'

/** Puts files into the unfinished note. Gives the line that tells of those it couldn't take. */
export function addToDraft(
  files: LibraryFiles,
  draft: NoteDraft,
  picked: readonly PickedSource[],
): Promise<string | null> {
  return keepPickedFiles(files, picked, (file) => draft.setFiles([...draft.getFiles(), file]))
}

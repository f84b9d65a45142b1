import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addFile } from '@fendles/client/writes/files/addFile'
import { showMessage } from '../frame/appMessage'
import { askForFiles } from './askForFiles'
import { keepPickedFiles } from './keepPickedFiles'

/** Lets the person choose files, which then show in the note at once. */
export function addNoteFiles(client: LibraryClient, noteId: string): void {
  askForFiles(async (picked) => {
    const refusal = await keepPickedFiles(client.files, picked, (file) =>
      client.write(addFile, { ...file, noteId, inline: false }),
    )
    if (refusal) showMessage({ kind: 'failure', text: refusal })
  })
}

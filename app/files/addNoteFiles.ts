import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addFile } from '@fendles/client/writes/files/addFile'
import { deleteFile } from '@fendles/client/writes/files/deleteFile'
import type { PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'
import type { PickedSource } from '../platform/filePort'
import { pastedSource } from '../platform/pastedSource'
import { askForFiles } from './askForFiles'
import { keepPickedFiles } from './keepPickedFiles'

/** Lets the person choose files, which then show in the note at once. */
export function addNoteFiles(client: LibraryClient, noteId: string): void {
  askForFiles((picked) => void keepInNote(client, noteId, picked))
}

/** Files that were pasted or dropped into the note's words, which is easily done by mistake. */
export async function addPastedFiles(
  client: LibraryClient,
  noteId: string,
  pasted: readonly PastedFile[],
): Promise<void> {
  const ids = await keepInNote(client, noteId, await Promise.all(pasted.map(pastedSource)))
  // What couldn't be added has been told.
  if (ids.length < pasted.length) return
  const takeBack = async () => {
    try {
      for (const id of ids) await client.write(deleteFile, id)
    } catch (error) {
      appLog.error('files.undo', { cause: String(error) })
      showMessage({ kind: 'failure', text: failure({ verb: 'undo', object: 'that' }) })
    }
  }
  showMessage({
    kind: 'receipt',
    text: receipt({ did: 'Added', count: { n: ids.length, noun: 'file' } }),
    action: { label: ACTION.undo, onPress: () => void takeBack() },
  })
}

/** Gives the ids of the files that the note got, and tells of the others. */
async function keepInNote(
  client: LibraryClient,
  noteId: string,
  picked: readonly PickedSource[],
): Promise<string[]> {
  const ids: string[] = []
  const refusal = await keepPickedFiles(client.files, picked, async (file) => {
    await client.write(addFile, { ...file, noteId, inline: false })
    ids.push(file.id)
  })
  if (refusal) showMessage({ kind: 'failure', text: refusal })
  return ids
}

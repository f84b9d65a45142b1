import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addFile } from '@fendles/client/writes/files/addFile'
import { deleteFile } from '@fendles/client/writes/files/deleteFile'
import { showFilesBelowText } from '@fendles/client/writes/files/settleFilesInText'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage } from '../../base/frame/appMessage'
import { tellWithUndo } from '../../base/frame/changeWithMessage'
import type { FileTarget } from '../editor/insertion/insertAtSpot'
import { type Addition, addFilesToText } from './addFilesToText'
import { askForFiles } from './askForFiles'
import { pastedSources } from './pastedSources'

export function addNoteFiles(client: LibraryClient, noteId: NoteId, target: FileTarget): void {
  askForFiles((picked) => void addToNote(client, noteId, { picked, target }))
}

/** Also handles files that were dropped into the text. */
export async function addPastedFiles(
  client: LibraryClient,
  noteId: NoteId,
  { files, fragment, target }: PastedFiles,
): Promise<void> {
  const finding = pastedSources(client, files)
  const addition = finding.then((picked) => ({ picked, target, fragment }))
  const outsideText = await addToNote(client, noteId, addition)
  // Files in the text can be removed with the editor's own undo.
  if (outsideText.length > 0) offerToTakeBack(client, outsideText)
}

type PastedFiles = Pick<Extract<PageMessage, { type: 'paste' }>, 'files' | 'fragment'> & {
  target: FileTarget
}

/** Returns the ids of files that aren't part of the text. */
async function addToNote(
  client: LibraryClient,
  noteId: NoteId,
  addition: Addition | Promise<Addition>,
): Promise<string[]> {
  // Opened before anything else: the person may leave the note, but the text must stay open until the files are in it.
  const text = client.openNoteText(noteId)
  const note = {
    text,
    files: client.files,
    add: (file: DraftFile) => client.write(addFile, { ...file, noteId }),
    showBelowText: (ids: string[]) => client.write(showFilesBelowText, ids),
  }
  try {
    const { outsideText, refusal } = await addFilesToText(note, await addition)
    if (refusal) showMessage({ kind: 'failure', text: refusal })
    return outsideText
  } finally {
    text.close()
  }
}

function offerToTakeBack(client: LibraryClient, ids: readonly string[]): void {
  tellWithUndo({
    did: receipt({ did: 'Added', count: { n: ids.length, noun: 'file' } }),
    async undo() {
      for (const id of ids) await client.write(deleteFile, id)
    },
  })
}

import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addFile, releaseFile } from '@fendles/client/writes/files/addFile'
import { deleteFile } from '@fendles/client/writes/files/deleteFile'
import { expectFiles } from '@fendles/client/writes/files/expectFiles'
import { showFileBelowText } from '@fendles/client/writes/files/settleFilesInText'
import { cancelUpload } from '@fendles/client/writes/files/waitingFile'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import type { WriteContext } from '@fendles/client/writes/runWrite'
import type {
  ExpectedFile,
  FileInPastedText,
  PastedFile,
} from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import { showMessage } from '../../base/frame/appMessage'
import { tellWithUndo } from '../../base/frame/changeWithMessage'
import type { FileTarget } from '../editor/insertion/insertAtSpot'
import { type Addition, addFilesToText } from './addFilesToText'
import { askForFiles } from './askForFiles'
import { pastedSources } from './pastedSources'
import { expectedFile, storePastedFiles } from './storePastedFiles'

export function addNoteFiles(client: LibraryClient, noteId: NoteId, target: FileTarget): void {
  askForFiles((picked) => void addToNote(client, noteId, { picked, target }))
}

/** Also handles files that were dropped into the text. */
export async function addPastedFiles(
  client: LibraryClient,
  noteId: NoteId,
  { files, target }: { files: readonly PastedFile[]; target: FileTarget },
): Promise<void> {
  const addition = pastedSources(client, files).then((picked) => ({ picked, target }))
  const outsideText = await addToNote(client, noteId, addition)
  // Files in the text can be removed with the editor's own undo.
  if (outsideText.length > 0) offerToTakeBack(client, outsideText)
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
    showBelowText: (id: string) => client.write(showFileBelowText, id),
  }
  try {
    const { inText, outsideText, refusal } = await addFilesToText(note, await addition)
    if (refusal) showMessage({ kind: 'failure', text: refusal })
    await text.flushLocal()
    // The saved text now contains these files, so they can be uploaded.
    for (const file of inText) await client.write(releaseFile, { ...file, noteId })
    return outsideText
  } finally {
    text.close()
  }
}

/** Adds the files of text that is pasted into a note. `storeFilesOfNote` follows. */
export function expectFilesOfNote(
  client: LibraryClient,
  noteId: NoteId,
  files: readonly ExpectedFile[],
): Promise<void> {
  return expectFiles(client, { noteId, files: files.map(expectedFile) })
}

export async function storeFilesOfNote(
  client: LibraryClient,
  noteId: NoteId,
  files: readonly FileInPastedText[],
): Promise<void> {
  const text = client.openNoteText(noteId)
  const note = {
    text,
    settle: (file: DraftFile) => client.write(releaseFile, { ...file, noteId }),
    forget: (ids: string[]) =>
      client.write(async (ctx: WriteContext) => {
        for (const id of ids) await cancelUpload(ctx, id)
      }),
  }
  try {
    const refusal = await storePastedFiles(client, note, files)
    if (refusal) showMessage({ kind: 'failure', text: refusal })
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

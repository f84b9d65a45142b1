import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import { deleteFile, restoreFile } from '@fendles/client/writes/files/deleteFile'
import { retryFile } from '@fendles/client/writes/files/retryFile'
import { fileExtension } from '@fendles/core/files/filePaths'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'
import { deleteWithUndo } from '../frame/deleteWithUndo'
import { queryClient } from '../library/queryClient'
import { saveToPhotos, shareFile } from '../platform/shareFile'
import { showNotAllowed } from './askForFiles'
import { fileAddressQuery } from './fileAddress'

type FileAction = {
  label: string
  isDestructive?: boolean
  run(client: LibraryClient, file: NoteFile): Promise<unknown>
}

const AGAIN: FileAction = {
  label: ACTION.tryAgain,
  run: (client, { id }) => client.write(retryFile, id),
}
const REMOVE: FileAction = { label: 'Remove', isDestructive: true, run: deleteNoteFile }
const SHARE: FileAction = { label: 'Share', run: shareNoteFile }
const SAVE: FileAction = { label: 'Save to Photos', run: savePicture }

function actionsFor({ kind, upload }: NoteFile): FileAction[] {
  if (upload === 'failed') return [AGAIN, SHARE, REMOVE]
  return kind === 'image' && saveToPhotos ? [SHARE, SAVE, REMOVE] : [SHARE, REMOVE]
}

/** What can be done with a file without opening it. */
export function showFileMenu(client: LibraryClient, file: NoteFile): void {
  const actions = actionsFor(file)
  const menu = {
    ...(file.upload === 'failed' && notUploaded(file)),
    options: [...actions.map(({ label }) => label), 'Cancel'],
    destructiveButtonIndex: actions.findIndex(({ isDestructive }) => isDestructive),
    cancelButtonIndex: actions.length,
  }
  showChoiceMenu(menu, (index = actions.length) => void actions[index]?.run(client, file))
}

function notUploaded({ problem }: NoteFile) {
  const message = [problem, 'It is only on this phone until it uploads.']
  return { title: 'Not uploaded', message: message.filter(Boolean).join(' ') }
}

export function deleteNoteFile(client: LibraryClient, { id }: NoteFile) {
  return deleteWithUndo({
    remove: () => client.write(deleteFile, id),
    undo: (deleted) => client.write(restoreFile, deleted),
    words: {
      removed: receipt({ did: 'File deleted' }),
      removeFailed: failure({ verb: 'delete', object: 'that file', still: 'still in your note' }),
      undone: receipt({ did: 'File restored' }),
      undoFailed: failure({ verb: 'undo', object: 'that' }),
    },
  })
}

export function shareNoteFile(client: LibraryClient, file: NoteFile): Promise<void> {
  const { mime, name } = file
  const title = name || `File.${fileExtension(mime)}`
  return withAddress(client, file, 'share', async (address) => {
    await shareFile({ address, name: title, mime })
  })
}

function savePicture(client: LibraryClient, file: NoteFile): Promise<void> {
  return withAddress(client, file, 'save', async (address) => {
    if (await saveToPhotos?.(address)) showMessage({ kind: 'receipt', text: 'Saved to Photos' })
    else showNotAllowed('Photos')
  })
}

async function withAddress(
  client: LibraryClient,
  file: NoteFile,
  verb: string,
  use: (address: string) => Promise<void>,
): Promise<void> {
  try {
    await use(await queryClient.fetchQuery(fileAddressQuery(client, file)))
  } catch (error) {
    appLog.error('files.use', { verb, cause: String(error) })
    showMessage({ kind: 'failure', text: failure({ verb, object: 'that file' }) })
  }
}

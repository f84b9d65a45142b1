import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import { deleteFile, restoreFile } from '@fendles/client/writes/files/deleteFile'
import { retryFile } from '@fendles/client/writes/files/retryFile'
import { fileExtension } from '@fendles/core/files/filePaths'
import { FILE_PROBLEMS } from '@fendles/core/files/uploadFailures'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { showMessage } from '../../base/frame/appMessage'
import { changeWithUndo } from '../../base/frame/changeWithUndo'
import { succeedsOrTells } from '../../base/frame/succeedsOrTells'
import { queryClient } from '../../base/library/queryClient'
import { saveToPhotos, shareFile } from '../../base/platform/shareFile'
import { showNotAllowed } from './askForFiles'
import { fileAddressQuery, type ShownFile } from './fileAddress'

/** What can be done with a file without opening it. */
export function showFileMenu(client: LibraryClient, file: NoteFile): void {
  const again = { label: ACTION.tryAgain, run: () => sendAgain(client, file) }
  const share = { label: 'Share', run: () => shareNoteFile(client, file) }
  const save = { label: 'Save to Photos', run: () => savePicture(client, file) }
  const remove = {
    label: 'Remove',
    isDestructive: true,
    run: () => deleteNoteFile(client, file),
  }
  if (file.problem === FILE_PROBLEMS.fileGone) {
    showActionMenu([remove], { title: NOT_UPLOADED, message: file.problem })
  } else if (file.upload === 'failed') {
    showActionMenu([again, share, remove], notUploaded(file))
  } else {
    const canSave = file.kind === 'image' && saveToPhotos !== null
    showActionMenu([share, ...(canSave ? [save] : []), ...(file.isTheirs ? [] : [remove])])
  }
}

const sendAgain = (client: LibraryClient, { id }: NoteFile) =>
  succeedsOrTells(client.write(retryFile, id), failure({ verb: 'send', object: 'that file' }))

const NOT_UPLOADED = 'Not uploaded'

function notUploaded({ problem }: NoteFile) {
  const message = [problem, 'It is only on this phone until it uploads.']
  return { title: NOT_UPLOADED, message: message.filter(Boolean).join(' ') }
}

export function deleteNoteFile(client: LibraryClient, { id }: NoteFile) {
  return changeWithUndo({
    change: () => client.write(deleteFile, id),
    undo: (deleted) => client.write(restoreFile, deleted),
    did: 'File deleted',
    failed: failure({ verb: 'delete', object: 'that file', still: 'still in your note' }),
    undone: receipt({ did: 'File restored' }),
  })
}

export function shareNoteFile(
  client: LibraryClient,
  file: ShownFile & Pick<NoteFile, 'name'>,
): Promise<void> {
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
  file: ShownFile,
  verb: string,
  use: (address: string) => Promise<void>,
): Promise<void> {
  const using = queryClient.fetchQuery(fileAddressQuery(client, file)).then(use)
  await succeedsOrTells(using, failure({ verb, object: 'that file' }))
}

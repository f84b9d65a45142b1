import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { deleteFile, restoreFile } from '@fendles/client/writes/files/deleteFile'
import { retryFile } from '@fendles/client/writes/files/retryFile'
import { fileExtension } from '@fendles/core/files/filePaths'
import { FILE_PROBLEMS } from '@fendles/core/files/uploadFailures'
import { ACTION } from '@fendles/core/wording/action'
import { decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'
import { receipt } from '@fendles/core/wording/receipt'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { showMessage } from '../../base/frame/appMessage'
import { askDecision } from '../../base/frame/askDecision'
import { changeWithMessage } from '../../base/frame/changeWithMessage'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { whyNotOpened } from '../../base/library/originalAddress'
import { queryClient } from '../../base/library/queryClient'
import { saveToPhotos, shareFile } from '../../base/platform/share-sheet/shareFile'
import { showNotAllowed } from './askForFiles'
import { fileAddressQuery, type ShownFile } from './fileAddress'

export function showFileMenu(client: LibraryClient, file: NoteFile): void {
  const retry = { label: ACTION.tryAgain, run: () => sendAgain(client, file) }
  const [share, ...save] = exportActions(client, file)
  const remove = {
    label: 'Remove',
    isDestructive: true,
    run: () => confirmDeleteFile(client, file),
  }
  if (file.problem === FILE_PROBLEMS.fileGone) {
    showActionMenu([remove], { title: NOT_UPLOADED, message: file.problem })
  } else if (file.upload === 'failed') {
    showActionMenu([retry, share, remove], notUploaded(file))
  } else {
    showActionMenu([share, ...save, ...(file.isTheirs ? [] : [remove])])
  }
}

export function shareOrSave(client: LibraryClient, file: NoteFile): void {
  const [share, ...save] = exportActions(client, file)
  if (save.length === 0) share.run()
  else showActionMenu([share, ...save])
}

type ExportAction = { label: string; run(): void }

function exportActions(client: LibraryClient, file: NoteFile): [ExportAction, ...ExportAction[]] {
  const share = { label: 'Share', run: () => void shareNoteFile(client, file) }
  const save = { label: 'Save to Photos', run: () => void savePicture(client, file) }
  return file.kind === 'image' && saveToPhotos !== null ? [share, save] : [share]
}

const sendAgain = (client: LibraryClient, { id }: NoteFile) =>
  succeedsOrShowsError(client.write(retryFile, id), failure({ verb: 'send', object: 'that file' }))

const NOT_UPLOADED = 'Not uploaded'

function notUploaded({ problem }: NoteFile) {
  const message = [problem, 'It is only on this phone until it uploads.']
  return { title: NOT_UPLOADED, message: message.filter(Boolean).join(' ') }
}

/** Asks first, because files aren't in "Recently deleted": once the undo message has gone, the file is lost. */
export function confirmDeleteFile(client: LibraryClient, { id }: NoteFile): void {
  askDecision(DELETE_QUESTION, () => {
    void changeWithMessage({
      change: () => client.write(deleteFile, id),
      undo: (deleted) => client.write(restoreFile, deleted),
      did: 'File deleted',
      failed: failure({ verb: 'delete', object: 'that file', detail: 'still in your note' }),
      undone: receipt({ did: 'File restored' }),
    })
  })
}

const DELETE_QUESTION = decision({
  question: 'Delete this file?',
  body: 'The note’s text stays. A deleted file can’t be restored later.',
  confirm: 'Delete',
  destructive: true,
})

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
  const failed = failure({ verb, object: 'that file' })
  await succeedsOrShowsError(using, (error) => whyNotOpened(error, failed))
}

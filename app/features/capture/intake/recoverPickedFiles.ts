import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openPage } from '@fendles/app/base/frame/navigation/openPage'
import type { UpkeepJob } from '@fendles/app/base/library/createPhoneRuntime'
import { filePicker } from '@fendles/app/base/platform/files/filePicker'
import { storePickedFiles } from '@fendles/app/parts/files/storePickedFiles'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import { openReadableDraft } from '../saving/openReadableDraft'

/**
 * Android may kill the app while the camera is open, and delivers the picture when the app starts again. The app no
 * longer knows which note the picture was for, so the picture is added to the unfinished note.
 */
export const recoverPickedFiles: UpkeepJob = (client) => {
  recover(client).catch((error) => appLog.error('files.left', { cause: String(error) }))
  return () => {}
}

async function recover(client: LibraryClient): Promise<void> {
  const undelivered = await filePicker.undelivered()
  if (undelivered.length === 0) return
  const files: DraftFile[] = []
  const refusal = await storePickedFiles(client.files, undelivered, (file) => files.push(file))
  // Open the draft only now. Copying a video takes a while, and the person may have changed the draft in the meantime.
  const { draft } = await openReadableDraft(client)
  draft.setFiles([...draft.getFiles(), ...files])
  await draft.flushLocal()
  if (refusal) showMessage({ kind: 'failure', text: refusal })
  openPage('/share')
}

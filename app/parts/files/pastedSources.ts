import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fileRead } from '@fendles/client/reads/files/noteFiles'
import { readOnce } from '@fendles/client/reads/makeRead'
import { sharedFilesOf, sharedFilesRead } from '@fendles/client/reads/sharing/sharedFiles'
import type { PastedFile } from '@fendles/core/editor-messages/pageMessages'
import { attachmentPath, sharedFilePath } from '@fendles/core/files/filePaths'
import { type PickedSource, UNMEASURED } from '../../base/platform/files/filePort'
import { pastedSource } from '../../base/platform/files/pastedSource'
import type { ShownFile } from './fileAddress'

export function pastedSources(
  client: LibraryClient,
  pasted: readonly PastedFile[],
): Promise<PickedSource[]> {
  return Promise.all(
    pasted.map((file) => {
      const { copyOf, name, type: mime } = file
      const unread = { address: '', name, mime, byteSize: null, ...UNMEASURED }
      return copyOf === undefined
        ? pastedSource(file).catch((failure): PickedSource => ({ ...unread, failure }))
        : sourceInLibrary(client, { ...unread, copyOf })
    }),
  )
}

/** Finds a file that was copied or cut. If its content isn't on this device, the server has it. */
async function sourceInLibrary(
  client: LibraryClient,
  unread: PickedSource & { copyOf: string },
): Promise<PickedSource> {
  const [file] = await readOnce(client.db, fileRead(unread.copyOf))
  if (!file) return unread
  const { name, mime, byteSize, width, height, durationSec } = file
  const durationMs = durationSec === null ? null : durationSec * 1000
  const details = { name, mime, byteSize, width, height, durationMs }
  const address = await localAddress(client, file)
  return address ? { address, ...details } : { ...unread, ...details }
}

async function localAddress({ db, files }: LibraryClient, file: ShownFile): Promise<string | null> {
  const theirs = sharedFilesOf(await readOnce(db, sharedFilesRead(file.noteId)))
  const byteVersion = theirs.find(({ id }) => id === file.id)?.byteVersion
  return files.addressOf(
    byteVersion ? sharedFilePath({ ...file, byteVersion }) : attachmentPath(file),
  )
}

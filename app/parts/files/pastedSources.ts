import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fileRead } from '@fendles/client/reads/files/noteFiles'
import { readOnce } from '@fendles/client/reads/makeRead'
import { sharedFilesOf, sharedFilesRead } from '@fendles/client/reads/sharing/sharedFiles'
import type { FileInPastedText, PastedFile } from '@fendles/core/editor-messages/pageMessages'
import {
  attachmentMime,
  attachmentPath,
  idInPath,
  sharedFilePath,
} from '@fendles/core/files/filePaths'
import { type PickedSource, UNMEASURED } from '../../base/platform/files/filePort'
import { pastedSource } from '../../base/platform/files/pastedSource'
import type { ShownFile } from './fileAddress'

/** Pasted files in the form of picked ones. `copyOf` is the id of a file that was copied or cut in the library. */
export function pastedSources(
  client: LibraryClient,
  pasted: readonly (PastedFile & Partial<FileInPastedText>)[],
): Promise<PickedSource[]> {
  return Promise.all(
    pasted.map(async (file) => {
      const { id, copyOf, name, type: mime } = file
      const unread = { address: '', name, mime, byteSize: null, ...UNMEASURED }
      const source = await (copyOf === undefined
        ? pastedSource(file).catch((failure): PickedSource => ({ ...unread, failure }))
        : sourceInLibrary(client, { ...unread, copyOf }))
      return { ...source, id }
    }),
  )
}

/** Finds a file that was copied or cut. Without an address, its content isn't on this device. */
async function sourceInLibrary(
  client: LibraryClient,
  unread: PickedSource & { copyOf: string },
): Promise<PickedSource> {
  const [file] = await readOnce(client.db, fileRead(unread.copyOf))
  if (!file) return sourceInDraft(client, unread)
  const { name, mime, byteSize, width, height, durationSec } = file
  const durationMs = durationSec === null ? null : durationSec * 1000
  const details = { name, mime, byteSize, width, height, durationMs }
  return { ...unread, ...details, address: (await localAddress(client, file)) ?? '' }
}

/** Only the content of a file in an unsaved note is on this device. Everything else about it is in the editor. */
async function sourceInDraft(
  { files }: LibraryClient,
  unread: PickedSource & { copyOf: string },
): Promise<PickedSource> {
  const stored = (await files.list()).find(({ path }) => idInPath(path) === unread.copyOf)
  const address = stored && (await files.addressOf(stored.path))
  if (!address) return unread
  return { ...unread, address, mime: attachmentMime(null, stored.path), byteSize: stored.byteSize }
}

async function localAddress({ db, files }: LibraryClient, file: ShownFile): Promise<string | null> {
  const theirs = sharedFilesOf(await readOnce(db, sharedFilesRead(file.noteId)))
  const byteVersion = theirs.find(({ id }) => id === file.id)?.byteVersion
  return files.addressOf(
    byteVersion ? sharedFilePath({ ...file, byteVersion }) : attachmentPath(file),
  )
}

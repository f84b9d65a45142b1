import { ApiError } from '@fendles/app/base/api/ApiError'
import { saveArchive } from '@fendles/app/base/library/saveArchive'
import {
  canShareArchives,
  READ_AFTER_SHARING_MS,
  shareArchive,
} from '@fendles/app/base/platform/share-sheet/shareArchive'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { ARCHIVE_END_BYTES, readArchiveEnd } from '@fendles/core/export/archiveEnd'
import type { NoteId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'

/** Downloads the note as a ZIP file and opens the share sheet. Browsers save the file instead. */
export async function exportSavedNote(
  { files }: Pick<LibraryClient, 'files'>,
  note: { id: NoteId; name: string },
): Promise<void> {
  if (!(await canShareArchives())) {
    throw new Error('File sharing is unavailable on this phone. The note is unchanged.')
  }
  const request = { kind: 'note', address: paths.note.export(note.id), name: note.name } as const
  const { path, filename } = await saveArchive({ files }, request).catch((error) => {
    if (!(error instanceof ApiError && error.status === 503)) throw error
    throw new Error(
      'An original file is unavailable. The export was not created. Finish uploading or try again when connected.',
    )
  })
  try {
    const uri = await files.addressOf(path)
    // A hotel's or company's network may have sent its sign-in page instead of the ZIP file.
    if (uri === null || !readArchiveEnd(await files.readEnd(path, ARCHIVE_END_BYTES)).isWhole) {
      throw new Error('The export was empty. Your note was not changed. Try again.')
    }
    await shareArchive({ uri, filename, title: 'Export note' })
  } finally {
    // Another app may still be reading the file. If Fendles is closed first, `sweepFiles` removes it after a day.
    setTimeout(() => void files.remove(path).catch(() => {}), READ_AFTER_SHARING_MS)
  }
}

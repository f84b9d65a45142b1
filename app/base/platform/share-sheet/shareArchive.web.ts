import type { SharedArchive } from '../files/filePort'
import { saveFrom } from '../files/saveDownload.web'

/** How long to keep a shared file. The browser may still be reading it after `shareArchive` returns. */
export const READ_AFTER_SHARING_MS = 60_000

export const canShareArchives = async (): Promise<boolean> => true

/** In browsers, the archive is downloaded. */
export async function shareArchive({ uri, filename }: SharedArchive): Promise<void> {
  saveFrom(uri, filename)
}

import { saveFrom } from './saveDownload.web'
import type { SharedArchive } from './sharedArchive'

/** The browser copies it only after the click. */
export const READ_AFTER_SHARING_MS = 60_000

export const canShareArchives = async (): Promise<boolean> => true

/** In browsers a download like any other. */
export async function shareArchive({ uri, filename }: SharedArchive): Promise<void> {
  saveFrom(uri, filename)
}

import { isAvailableAsync, shareAsync } from 'expo-sharing'
import type { SharedArchive } from './sharedArchive'

/** How long the archive is still needed once it is shared. */
export const READ_AFTER_SHARING_MS = 0

export const canShareArchives = (): Promise<boolean> => isAvailableAsync()

/** Opens the share sheet for a saved archive, and waits until it has closed. */
export async function shareArchive({ uri, title }: SharedArchive): Promise<void> {
  if (!(await canShareArchives())) {
    throw new Error('This phone cannot share files, so the export could not be sent.')
  }
  await shareAsync(uri, {
    mimeType: 'application/zip',
    UTI: 'public.zip-archive',
    dialogTitle: title,
  })
}

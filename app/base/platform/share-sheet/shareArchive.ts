import { isAvailableAsync, shareAsync } from 'expo-sharing'
import type { SharedArchive } from '../files/filePort'

/**
 * How long to keep a shared file. On Android, sharing counts as finished when an app is chosen, but that app may read
 * the file later.
 */
export const READ_AFTER_SHARING_MS = 60 * 60_000

export const canShareArchives = (): Promise<boolean> => isAvailableAsync()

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

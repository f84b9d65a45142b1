import type { Upload } from '@fendles/client/files/libraryFiles'
import { File } from 'expo-file-system'

/** Copies a file of this phone, or one that only the server has. */
export async function copyFileFrom(
  address: string,
  to: File,
  request?: Omit<Upload, 'url'>,
): Promise<void> {
  if (!/^https?:/.test(address)) await new File(address).copy(to)
  else if (!request) await File.downloadFileAsync(address, to)
  else {
    await File.downloadFileAsync(address, to, {
      ...request,
      onProgress: ({ bytesWritten, totalBytes }) =>
        totalBytes > 0 && request.onProgress(bytesWritten / totalBytes),
    })
  }
}

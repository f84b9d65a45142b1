import { type Download, FileRefusedError } from '@fendles/client/files/libraryFiles'
import { File } from 'expo-file-system'

export async function copyFileFrom(address: string, to: File, request?: Download): Promise<void> {
  if (!/^https?:/.test(address)) await new File(address).copy(to)
  else if (!request) await File.downloadFileAsync(address, to)
  else {
    await File.downloadFileAsync(address, to, {
      ...request,
      onProgress: ({ bytesWritten }) => request.onProgress(bytesWritten),
    }).catch((error) => {
      // The HTTP status is only available in the error's text, as "HTTP 404", "status 404" or "status: 404".
      const [, status] = /(?:HTTP|status:?) ([45]\d\d)\b/.exec(String(error)) ?? []
      throw status ? new FileRefusedError(Number(status)) : error
    })
  }
}
